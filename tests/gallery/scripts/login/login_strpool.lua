-- Texts that the login scripts share. The client loads them with the pack, before any other script of it.
return {}
