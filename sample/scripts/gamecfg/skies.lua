-- The light of each map by day and by night, and the camera's place for the far view ("overview"). "lamp" is for the objects that
-- the map links as "lamp1", "lamp2" and so on. "shallow" and "deep" are the colours of the object "water", if there is one.
return {
    isle_main = {
        title = "The isle", overview = Vector3(34, 36, -60),
        day = {
            sun = Color(1, 0.92, 0.76), strength = 0.66, light = Color(0.44, 0.49, 0.58), glow = 0.35, lamp = 0,
            horizon = Color(0.85, 0.93, 0.94),
        },
        night = {
            sun = Color(0.55, 0.68, 1), strength = 0.35, light = Color(0.2, 0.24, 0.4), glow = 1, lamp = 0.75,
            horizon = Color(0.2, 0.27, 0.45),
        },
    },
    wood_main = {
        title = "The wood", overview = Vector3(10, 24, -38),
        day = {
            sun = Color(1, 0.93, 0.74), strength = 0.55, light = Color(0.55, 0.64, 0.6), glow = 0.35, lamp = 0.15,
            horizon = Color(0.73, 0.83, 0.78), shallow = Color(0.46, 0.66, 0.54), deep = Color(0.15, 0.33, 0.33),
        },
        night = {
            sun = Color(0.5, 0.7, 1), strength = 0.3, light = Color(0.2, 0.28, 0.4), glow = 1, lamp = 0.8,
            horizon = Color(0.13, 0.21, 0.3), shallow = Color(0.3, 0.5, 0.56), deep = Color(0.07, 0.18, 0.27),
        },
    },
    cave_main = {    -- only the hole in the roof shows the time of day
        title = "The cave", overview = Vector3(9, 21, -25),
        day = {
            sun = Color(0.85, 0.88, 1), strength = 0.22, light = Color(0.66, 0.66, 0.74), glow = 0.9, lamp = 0,
            horizon = Color(0.13, 0.12, 0.2), shallow = Color(0.42, 0.78, 0.78), deep = Color(0.1, 0.3, 0.42), shaft = Color(1, 1, 1),
        },
        night = {
            sun = Color(0.6, 0.7, 1), strength = 0.16, light = Color(0.45, 0.47, 0.62), glow = 1, lamp = 0,
            horizon = Color(0.07, 0.07, 0.13), shallow = Color(0.28, 0.56, 0.68), deep = Color(0.06, 0.2, 0.34), shaft = Color(0.25, 0.4, 0.7),
        },
    },
}
