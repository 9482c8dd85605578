local layer = Engine.SceneObject.FindByPath("GameRoot/UILayer")
local greetings = 0

SceneObjects.Create("hello", "hello.template", true, function(id, screen)
    screen.name = "Hello"
    screen:Find("Button"):GetComponent("Button").onClick:AddListener(function()
        greetings = greetings + 1
        screen:Find("Text"):GetComponent("Text").text = "Hello number " .. greetings
        print_log("greeting " .. greetings)
    end)
end, LoadPriority.High, layer.transform)
