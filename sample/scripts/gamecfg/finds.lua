-- What lies on the beaches of the isle. Everybody can show these to others in the chat.
return {
    {name = "Amber", text = "Warm as the sun, and a fly sits in it."},
    {name = "Old coin", text = "A ship on one side, a king on the other.\nNobody here remembers him."},
    {name = "Bottle", text = "There is a letter in it: \"Bring cake.\""},
}
