#include <gtest/gtest.h>

#include <random>

#include "engine/lua/Map.h"
#include "engine/lua/Modules.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/tween/TweenManager.h"
#include "support/Evaluate.h"

namespace engine {
namespace {

using Bend = Callback<Vector3(Vector3, const Color&), struct BendTag>;

/// Takes and returns vectors in all the ways that members can.
class Easel : public Component {
public:
    static void Describe() {
        lua::DescribeCallback<Bend>("Easel.Bend");
        Description<Easel>("Easel")
            .Base<Component>()
            .Field("tint", &Easel::tint)
            .Field("corners", &Easel::corners)
            .Variable("bend", &Easel::bend)
            .Variable("anything", &Easel::anything)
            .Method("Apply", [](Easel& self, Vector3 point) { return self.bend(point, self.tint); })
            .Static("Kind", [](const std::vector<float>&) { return "list"; })
            .Static("Kind", [](Vector2) { return "2"; })
            .Static("Kind", [](const Vector3&) { return "3"; })
            .Static("Kind", [](Vector4) { return "4"; })
            .Static("Kind", [](Quaternion) { return "rotation"; })
            .Static("Kind", [](Color) { return "colour"; })
            .Static("Count", [](const std::vector<float>& list) { return static_cast<int>(list.size()); })
            .Static("Named", [](const std::map<std::string, Vector2>& places) { return places; })
            .Static("Keep", [](const lua::Table&) {})
            .Static("Maybe", [](std::optional<Vector2> place) { return place; })
            .Static("Both", [] { return std::tuple(Vector2(1, 2), Quaternion(4, 1, 2, 3)); });
    }
    Color tint;
    std::vector<Vector3> corners;
    Bend bend;
    lua::Reference anything;
};

class ScriptVectors : public testing::Test {
protected:
    using Cases = std::initializer_list<std::pair<const char*, const char*>>;

    ScriptVectors() {
        DescribeObjects();
        DescribeTweens();
        Easel::Describe();
        Open(state);
    }
    ~ScriptVectors() override { Scene::Clear(); }

    static void Open(lua::State& state) {
        lua::Modules modules(state);
        for (const char* name : {"Vector2", "Vector3", "Vector4", "Quaternion", "Color", "Ray", "Easel", "TweenManager"})
            modules.AddClass(FindType(name));
        modules.AddCallback<Bend>();
        SceneObject& thing = SceneObject::Create("thing");
        state.SetGlobal("easel", thing.AddComponent<Easel>());
        state.SetGlobal("t", &thing.GetTransform());
    }

    /// Each script can use `v` and `w`, and must return the given value or fail with the given error.
    static void Expect(lua::State& state, Cases cases) {
        for (const auto& [script, expected] : cases) {
            const std::string outcome = Evaluate(state, std::string("local v, w = Vector3(1, 2, 3), Vector3(4, 6, 3) ") + script);
            EXPECT_EQ(outcome.substr(0, outcome.find('\n')), expected) << script;
        }
    }
    void Expect(Cases cases) { Expect(state, cases); }

    lua::ScriptReader noFiles;
    lua::State state{noFiles};
};

TEST_F(ScriptVectors, AreMadeReadAndWritten) {
    Expect({
        {"return Vector2(1)", "(1, 0)"},
        {"return Vector3(nil, '2', 3, 'surplus')", "(0, 2, 3)"},
        {"return Vector4()", "(0, 0, 0, 0)"},
        {"return Quaternion()", "(0, 0, 0, 1)"},
        {"return Color(0.25, 0.5)", "(0.25, 0.5, 0, 1)"},
        {"local p = Vector2(1, 2) return p.x .. p.y", "12"},
        {"local p = Vector4(1, 2, 3, 4) return p.x .. p.y .. p.z .. p.w", "1234"},
        {"local q = Quaternion(1, 2, 3, 4) return q.x .. q.y .. q.z .. q.w", "1234"},
        {"local c = Color(1, 2, 3, 4) return c.r .. c.g .. c.b .. c.a", "1234"},
        {"v.x, v.z = 7, '8' return v", "(7, 2, 8)"},
        {"local c = Color() c.a = 0 return c", "(0, 0, 0, 0)"},
        {"local same = v same.y = 0 return v", "(1, 0, 3)"},
        {"v.x = 0.1 return v.x .. ' ' .. Vector2(16777217).x", "0.10000000149012 16777216"},
        {"return Vector2(1e39).x .. ' ' .. Vector2(-1e308).x .. ' ' .. Vector2(1e-50).x", "inf -inf 0"},
        {"function Vector3.Twice(a) return a * 2 end return Vector3.Twice(v)", "(2, 4, 6)"},
        {"return Vector3.nothing or Vector3.x or Vector3.magnitude or Color.Dot or Quaternion.Lerp", "nil"},
    });
}

TEST_F(ScriptVectors, Calculate) {
    Expect({
        {"return v + w", "(5, 8, 6)"},
        {"return -(v - w * 2)", "(7, 10, 3)"},
        {"return 2 * Vector2(1, 2) / '4'", "(0.5, 1)"},
        {"return Vector4(1, 2, 3, 4) + Vector4(1, 1, 1, 1) * 2", "(3, 4, 5, 6)"},
        {"return Color(1, 2, 3, 4) * 0.5", "(0.5, 1, 1.5, 2)"},
        {"return Color(1, 2, 3, 4) * '2'", "(2, 4, 6, 8)"},
        {"return Vector2(1, 1) / 0 == Vector2(1 / 0, 1 / 0)", "true"},
        {"return (w - v).magnitude .. Vector2(0, 2).magnitude .. Vector4(2, 2, 2, 2).magnitude", "524"},
        {"return Vector3(0, 0, 9).normalized", "(0, 0, 1)"},
        {"return Vector2(1e-6, 0).normalized", "(0, 0)"},
        {"return Vector3.Dot(v, w) .. ' ' .. Vector3.Distance(v, w)", "25 5"},
        {"return Vector3.Lerp(v, w, '0.5')", "(2.5, 4, 3)"},
        {"return Vector3.Lerp(v, w, 2) == w and Vector3.Lerp(v, w, -1) == v and Vector3.Lerp(v, w, 0 / 0) == v", "true"},
        {"return rawequal(Vector3.Lerp(v, w, 0), v) or rawequal(v * 1, v)", "false"},
        {"return Color.Lerp(Color(), Color(1, 1, 1, 0), 0.25)", "(0.25, 0.25, 0.25, 0.75)"},
        {"return Vector3.Cross(Vector3(1), Vector3(0, 1))", "(0, 0, 1)"},
        {"return Vector3.Angle(Vector3(1), Vector3(0, 1))", "90"},
        {"return Vector3.MoveTowards(v, w, 2.5)", "(2.5, 4, 3)"},
        {"return Quaternion(0, 1, 0, 0) * v", "(-1, 2, -3)"},
        {"return Quaternion(1, 0, 0, 0) * Quaternion(0, 1, 0, 0)", "(0, 0, 1, 0)"},
        {"return math.floor(Quaternion.Euler(0, 40, 0).eulerAngles.y + 0.5)", "40"},
        {"return Quaternion.Angle(Quaternion.LookRotation(Vector3(1)), Quaternion.AngleAxis(90, Vector3(0, 1)))", "0"},
        {"return Quaternion.Slerp(Quaternion(), Quaternion(0, 1, 0, 0), 0)", "(0, 0, 0, 1)"},
        {"return v == Vector3(1, 2, 3) and v ~= Vector3(1, 2, 4) and Color() == Color() and Color() ~= Color(0, 0, 0, 0)",
         "true"},
        {"return Quaternion() == Quaternion() and Quaternion() ~= Quaternion(0, 0, 0, -1)", "true"},
        {"return Vector4(0, 0, 0, 1) == Quaternion() or Vector2() == Vector3() or v == {1, 2, 3} or v == t or v == 1", "false"},
        {"return Vector2(0 / 0) == Vector2(0 / 0)", "false"},
    });
}

TEST_F(ScriptVectors, ArePassedAsCopies) {
    Expect({
        {"t.localPosition = v v.x = 9 return t.localPosition", "(1, 2, 3)"},
        {"t.localPosition = v t.localPosition.x = 9 return t.localPosition", "(1, 2, 3)"},
        {"local p = Vector3(0.1, 0.2, 0.3) / 7 t.localPosition = p return t.localPosition == p", "true"},
        {"t.localRotation = Quaternion(0, 2, 0, 0) return t.localRotation", "(0, 1, 0, 0)"},
        {"easel.tint = Color(1, 2, 3, 4) easel.tint.r = 9 return easel.tint", "(1, 2, 3, 4)"},
        {"local ray = Ray(v, Vector3(2)) ray.origin.x = 9 return ray:GetPoint(1)", "(2, 2, 3)"},
        {"easel.corners = {v, w} v.x = 9 return easel.corners[1] + easel.corners[2]", "(5, 8, 6)"},
        {"return Easel.Named({door = Vector2(1, 2)}).door", "(1, 2)"},
        {"return tostring(Easel.Maybe()) .. tostring(Easel.Maybe(Vector2(1, 2)))", "nil(1, 2)"},
        {"local p, q = Easel.Both() return p.y .. q.x .. q.w", "214"},
        {"easel.anything = v return rawequal(easel.anything, v)", "true"},
        {"local K = Easel.Kind return K(Vector2()) .. K(v) .. K(Vector4()) .. K(Quaternion()) .. K(Color()) .. K({1, 2, 3})",
         "234rotationcolourlist"},
        {"easel.bend = function(p, c) p.x = c.a return p * 2 end return easel:Apply(v) + v", "(9, 6, 9)"},
        {"return easel.bend(v, Color())", "(2, 4, 6)"},
        {"easel.bend = Bend(nil) return easel:Apply(v)", "(0, 0, 0)"},
        {"return coroutine.wrap(function() t.localScale = w return t.localScale end)()", "(4, 6, 3)"},
    });
}

TEST_F(ScriptVectors, AreTweened) {
    state.Run(R"(
        place, tint = Vector3(1, 2, 3), Color()
        TweenManager.To(function() return place end, function(value) place = value end, Vector3(3, 2, 1), 1)
        TweenManager.To(function() return tint end, function(value) tint = value end, Color(1, 1, 1, 0), 1))",
              "test");
    TweenManager::Update(2, 2);
    Expect({{"return place", "(3, 2, 1)"}, {"return tint", "(1, 1, 1, 0)"}});
}

TEST_F(ScriptVectors, MistakesAreToldWithTheirLine) {
    Expect({
        {"v = Vector3(1, 'two')", "test:1: Vector3.Vector3: argument 2: number expected, found string"},
        {"v = Color(1, 1, 1, false)", "test:1: Color.Color: argument 4: number expected, found boolean"},
        {"v = Vector3(v)", "test:1: Vector3.Vector3: argument 1: number expected, found Vector3"},
        {"v = v.w", "test:1: Vector3 has no member 'w'"},
        {"v = v[4]", "test:1: Vector3 has no member '4'"},
        {"v = v:Dot(w)", "test:1: Vector3 has no member 'Dot'"},
        {"v = Color().x", "test:1: Color has no member 'x'"},
        {"v = Color().magnitude", "test:1: Color has no member 'magnitude'"},
        {"v = Vector4().normalized", "test:1: Vector4 has no member 'normalized'"},
        {"v.w = 1", "test:1: Vector3.w does not exist"},
        {"v.magnitude = 1", "test:1: Vector3.magnitude can't be written"},
        {"Quaternion().eulerAngles = v", "test:1: Quaternion.eulerAngles can't be written"},
        {"v.x = 'far'", "test:1: Vector3.x: argument 1: number expected, found string"},
        {"v.y = nil", "test:1: Vector3.y: argument 1: number expected, found nil"},
        {"v.z = t", "test:1: Vector3.z: argument 1: number expected, found Transform"},
        {"v = v + 1", "test:1: Vector3.__add: argument 2: Vector3 expected, found number"},
        {"v = {1, 2, 3} - v", "test:1: Vector3.__sub: argument 1: Vector3 expected, found table"},
        {"v = v + Vector2()", "test:1: Vector3.__add: argument 2: Vector3 expected, found Vector2"},
        {"v = v * w", "test:1: Vector3.__mul: no overload takes (Vector3, Vector3)"},
        {"v = v * '2'", "test:1: Vector3.__mul: no overload takes (Vector3, string)"},
        {"v = v / w", "test:1: Vector3.__div: argument 2: number expected, found Vector3"},
        {"v = Color() * v", "test:1: Color.__mul: argument 2: number expected, found Vector3"},
        {"return pcall(function() return 1 / v end) or pcall(function() return 2 * Color() end)", "false"},
        {"v = Quaternion() * 2", "test:1: Quaternion.__mul: no overload takes (Quaternion, number)"},
        {"return pcall(function() return Color() + Color() end) or pcall(function() return v < w end)", "false"},
        {"v = Vector3.Dot(v, nil)", "test:1: Vector3.Dot: argument 2: Vector3 expected, found nil"},
        {"v = Vector2.Distance(v, Vector2())", "test:1: Vector2.Distance: argument 1: Vector2 expected, found Vector3"},
        {"v = Vector3.Lerp(v, w, {})", "test:1: Vector3.Lerp: argument 3: number expected, found table"},
        {"v = Vector3.Cross(v, Color())", "test:1: Vector3.Cross: argument 2: Vector3 expected, found Color"},
        {"t.position = Vector4()", "test:1: Transform.position: argument 1: Vector3 expected, found Vector4"},
        {"t.position = {1, 2, 3, x = 1, y = 2, z = 3}", "test:1: Transform.position: argument 1: Vector3 expected, found table"},
        {"t.position = nil", "test:1: Transform.position: argument 1: Vector3 expected, found nil"},
        {"t.parent = v", "test:1: Transform.parent: argument 1: Transform expected, found Vector3"},
        {"t:Rotate(Color())", "test:1: Transform.Rotate: no overload takes (Color)"},
        {"easel.corners = {v, Color()}", "test:1: Easel.corners: entry 2 of the table has the wrong type: Color"},
        {"easel.corners = v", "test:1: Easel.corners: argument 1: table expected, found Vector3"},
        {"Easel.Count(v)", "test:1: Easel.Count: argument 1: table expected, found Vector3"},
        {"Easel.Named(v)", "test:1: Easel.Named: argument 1: table expected, found Vector3"},
        {"Easel.Keep(v)", "test:1: Easel.Keep: argument 1: table expected, found Vector3"},
        {"easel.bend = function(p, c) return c end easel:Apply(v)",
         "test:1: Easel.Apply: Result of the script function at test:1: Vector3 expected, found Color"},
    });
}

TEST_F(ScriptVectors, AreTablesThatScriptsCanCopyButNotForgeToAnyHarm) {
    state.Run("function Forge(like, content) return setmetatable(content, getmetatable(like)) end", "test");
    Expect({
        {"local copy = {} for key, value in pairs(v) do copy[key] = value end t.position = Forge(v, copy) return t.position + "
         "copy",
         "(2, 4, 6)"},
        {"t.position = Forge(v, {1, 2, 3, 4, 5}) return t.position", "(1, 2, 3)"},
        {"t.position = Forge(v, {})", "test:1: Transform.position: argument 1: component 1 of the Vector3 is no number"},
        {"v[3] = t t.position = v", "test:1: Transform.position: argument 1: component 3 of the Vector3 is no number"},
        {"t.position = setmetatable(v, {})", "test:1: Transform.position: argument 1: Vector3 expected, found table"},
        {"t.position = Forge(Color(), v)", "test:1: Transform.position: argument 1: Vector3 expected, found Color"},
        {"local p = newproxy() debug.setmetatable(p, getmetatable(v)) t.position = p",
         "test:1: Transform.position: argument 1: Vector3 expected, found userdata"},
        {"return getmetatable(t) or getmetatable(Ray(v, w))", "false"},    // other values hide theirs
        {"w[2] = {} return (pcall(function() easel.corners = {v, w} end))", "false"},
        {"easel.bend = function(p) p[1] = nil return p end easel:Apply(v)",
         "test:1: Easel.Apply: Result of the script function at test:1: component 1 of the Vector3 is no number"},
        {"w[1] = nil return pcall(function() return v + w end) or pcall(tostring, w) or pcall(Easel.Kind, w)", "false"},
    });
}

TEST_F(ScriptVectors, StayVectorsInDeepCopies) {
    state.Run(R"(
        function CopyAll(value)    -- with the metatable
            if type(value) ~= 'table' then return value end
            local copy = {}
            for key, part in pairs(value) do copy[CopyAll(key)] = CopyAll(part) end
            return setmetatable(copy, CopyAll(getmetatable(value)))
        end
        function Fill(value)    -- the metatable comes first
            local copy = setmetatable({}, getmetatable(value))
            for key, part in pairs(value) do copy[key] = part end
            return copy
        end
        function Kinds(copy)
            local kinds = ''
            for _, value in ipairs({Vector2(1, 2), Vector3(1, 2, 3), Vector4(1, 2, 3, 4), Quaternion(1, 2, 3, 4), Color(1, 2, 3, 4)}) do
                kinds = kinds .. (copy(value) == value and Easel.Kind(copy(value)) or ' not equal ')
            end
            return kinds
        end)",
              "test");
    Expect({
        {"return Kinds(CopyAll)", "234rotationcolour"},
        {"return Kinds(Fill)", "234rotationcolour"},
        {"return Kinds(function(value) return Fill(CopyAll(CopyAll({value}))[1]) end)", "234rotationcolour"},
        {"local copy = CopyAll(v) copy.x = 5 t.position = copy + v return t.position", "(6, 4, 6)"},
        {"local copy = Fill(v) copy[4] = 1", "test:1: Vector3.4 does not exist"},
        {"local Class = CopyAll(getmetatable(v)) Class.__index = Class t.position = setmetatable({1, 2, 3}, Class)",
         "test:1: Transform.position: argument 1: Vector3 expected, found table"},
        {"t.position = setmetatable({1, 2, 3}, {v})", "test:1: Transform.position: argument 1: Vector3 expected, found table"},
    });
}

TEST_F(ScriptVectors, AreNotConfusedWithClassesMadeAfterTheirFunctionWasReplaced) {
    Expect({{R"(
        local first, second, readers = 1, 2, {}
        getmetatable(v).__index = function() end
        collectgarbage()    -- would free the old function, so that another could get its address
        for i = 1, 20000 do readers[i] = function() return first, second end end
        for _, reader in ipairs(readers) do
            local kind = Easel.Kind(setmetatable({1, 2, 3}, {__index = reader}))
            if kind ~= 'list' then return 'confused with a class' end
        end
        return Easel.Kind(v))",
             "3"}});
}

TEST_F(ScriptVectors, HaveOnlyTheNewNamesOfAContentBuild) {
    lua::State renamed(noFiles);
    renamed.GetCore().rename = [](std::string_view name) { return std::string(name) + "_"; };
    Open(renamed);
    Expect(renamed, {
                        {"v.x_ = 4 return v.x_ .. (w - v).magnitude_ .. (w - v).normalized_.y_", "441"},
                        {"return Vector3.Dot_(v, w) .. Vector3.Cross_(v, w).z_ .. Quaternion().eulerAngles_.x_", "25-20"},
                        {"return Vector3.Dot or Vector3.Cross", "nil"},
                        {"v = v.x", "test:1: Vector3 has no member 'x'"},
                        {"v = v.magnitude", "test:1: Vector3 has no member 'magnitude'"},
                        {"v.x = 1", "test:1: Vector3.x does not exist"},
                        {"v.magnitude_ = 1", "test:1: Vector3.magnitude_ can't be written"},
                        {"v.x_ = true", "test:1: Vector3.x: argument 1: number expected, found boolean"},
                    });
    // Two states are open during a restart.
    Expect({{"t.localPosition = v return t.localPosition.x", "1"}});
}

template <class V>
void CompareArithmetic(lua::State& state) {
    state.Run("local V = " + TypeOf<V>().name + R"(
        function Make(x, y, z, w) return V(x, y, z, w) end
        function Mix(a, b, part) return -(a + b * part - part * a) / part end
        function Normalized(a) return a.normalized end
        function Magnitude(a) return a.magnitude end
        Lerp, Dot, Distance = V.Lerp, V.Dot, V.Distance)",
              "test");
    const auto call = [&]<class R>(const char* name, const R& expected, const auto&... arguments) {
        return state.GetFunction(name).Call<R>(arguments...) == expected;
    };
    std::mt19937 random(1);
    // Numbers with 26 bits: many of them are exactly halfway between two floats.
    const auto number = [&] {
        return std::ldexp(static_cast<std::int32_t>(random()) >> 5, static_cast<int>(random() % 30) - 45);
    };
    for (int i = 0; i < 2000; ++i) {
        const double x = number(), y = number(), z = number(), w = number(), exactPart = number() / 3;
        const V a(Vector4(x, y, z, w)), b(Vector4(number(), number(), number(), number()));
        const float part = static_cast<float>(exactPart);
        ASSERT_TRUE(call("Make", a, x, y, z, w)) << i;
        ASSERT_TRUE(call("Mix", -(a + b * part - a * part) / part, a, b, exactPart)) << i;
        ASSERT_TRUE(call("Lerp", a + (b - a) * Clamp01(part), a, b, exactPart)) << i;
        ASSERT_TRUE(call("Dot", double{glm::dot(a, b)}, a, b)) << i;
        ASSERT_TRUE(call("Distance", double{glm::distance(a, b)}, a, b)) << i;
        ASSERT_TRUE(call("Magnitude", double{glm::length(a)}, a)) << i;
        if constexpr (V::length() < 4) {
            ASSERT_TRUE(call("Normalized", Normalized(a), a)) << i;
        }
    }
}

TEST_F(ScriptVectors, CalculateToTheLastBitLikeTheEngine) {
    CompareArithmetic<Vector2>(state);
    CompareArithmetic<Vector3>(state);
    CompareArithmetic<Vector4>(state);
}

}    // namespace
}    // namespace engine
