-- The villagers of the isle: their looks, the places between which they walk (x and z in metres), and what they say. Two of them
-- speak Chinese.
return {
    {name = "老渔夫", look = "fisher", way = {{0.6, -38}, {1.2, -9}, {-0.8, -30}}, says = {"今天的鱼，新鲜着呢！", "起风了，浪要大了。"}},
    {name = "Baker", look = "baker", way = {{3.2, 2.4}, {-3.2, 2}, {0.5, -3.4}}, says = {"Fresh bread!", "Good morning!"}},
    {name = "Miller", look = "miller", way = {{-2.2, 4.2}, {-2.8, 8.8}, {-3.2, 15.5}, {-8.4, 19}, {-3.2, 15.5}, {-2.8, 8.8}}, says = {"A good wind today.", "The flour is ready."}},
    {name = "小麦", look = "villager", way = {{2.6, -5}, {6.4, -3.2}, {5.4, 0.6}, {-1.8, -6}}, says = {"来追我呀！", "樱花开了！"}},
}
