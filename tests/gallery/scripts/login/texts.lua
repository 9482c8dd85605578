-- Shows which link of the page was tapped.
return function(page)
    local links, answer = page:Find("Links"):GetComponent("EmojiText"), page:Find("Answer"):GetComponent("EmojiText")
    for number = 1, 2 do
        links:AddClickListener(function(x, y) answer.text = ("Link %d at %d, %d [laugh]"):format(number, x, y) end, number)
    end
end
