-- Texts that the new players' scripts share. The client loads them with the pack, before any other script of it.
return {}
