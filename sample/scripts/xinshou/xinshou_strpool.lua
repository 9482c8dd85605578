-- Texts that the new players' scripts share. The client loads this file with the script pack, before the pack's other scripts.
return {}
