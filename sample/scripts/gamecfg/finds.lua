-- Things on the beaches of the isle. Players can show them to each other in the chat.
return {
    {name = "Amber", text = "Warm as the sun, and a fly sits in it."},
    {name = "Old coin", text = "A ship on one side,\na king on the other.\nNobody here remembers him."},
    {name = "Bottle", text = "There is a letter in it: \"Bring cake.\""},
}
