/*
 * Reads the animations of a model as clips whose keys can be joined by straight lines. ReadClips
 * goes through the channels, ReadKeys checks and converts the numbers of one, and Straighten
 * replaces curves by as many straight pieces as the allowed error demands. AddChannel then stores
 * the result in the clip under the path of the node. MakeClipAsset is a separate last step that
 * turns a finished clip into an asset.
 */
#include "ModelClips.h"

#include <tiny_gltf.h>

#include <cmath>

#include "engine/base/Format.h"
#include "engine/object/Json.h"

namespace builder {
namespace {

using engine::Quaternion;
using engine::Vector3;

/// The keys of one channel as the file has them. Curves have a tangent before and after each value.
template <class Value>
struct Keys {
    std::vector<float> times;
    // `in` and `out` are as long as `values` for curves and empty for other channels; At tells the
    // two cases apart by that.
    std::vector<Value> values, in, out;

    Value At(std::size_t first, float part) const;
};

Vector3 Mix(const Vector3& from, const Vector3& to, float part) { return from + (to - from) * part; }
// Takes the shorter way round.
Quaternion Mix(const Quaternion& from, const Quaternion& to, float part) { return glm::slerp(from, to, part); }

// `t` runs from 0 at the key `first` to 1 at the next one, which must exist.
template <class Value>
Value Keys<Value>::At(std::size_t first, float t) const {
    if (in.empty()) return Mix(values[first], values[first + 1], t);
    // A cubic Hermite curve. Tangents are changes per second, so they are multiplied by the time
    // between the keys. Halfway, at t = 0.5, the value is half of each key plus an eighth of
    // `seconds` times the difference of `out` and `in`.
    const float seconds = times[first + 1] - times[first], t2 = t * t, t3 = t2 * t;
    const Value value = values[first] * (2 * t3 - 3 * t2 + 1) + out[first] * (seconds * (t3 - 2 * t2 + t)) +
                        values[first + 1] * (3 * t2 - 2 * t3) + in[first + 1] * (seconds * (t3 - t2));
    // A weighted sum of rotations doesn't have length 1 in general, so it is no rotation until
    // normalized.
    if constexpr (std::is_same_v<Value, Quaternion>) return glm::normalize(value);
    return value;
}

// The largest allowed distance between a straight line and the original movement: half a thousandth of the movement's size,
// or this number of radians for a rotation.
constexpr float mostError = 0.0005f;
float ErrorOf(const Vector3& line, const Vector3& real, float size) { return glm::length(line - real) / size; }
float ErrorOf(const Quaternion& line, const Quaternion& real, float) {
    // A quaternion and its negative are the same rotation, so the nearer of the two is compared.
    return 2 * glm::length(glm::dot(line, real) < 0 ? line + real : line - real);    // close to the angle between them
}
// Interpolates between two keys as the client does.
Vector3 Line(const Vector3& from, const Vector3& to, float part) { return Mix(from, to, part); }
Quaternion Line(const Quaternion& from, const Quaternion& to, float part) {
    // The second key is negated if it lies on the other side, or the line would take the long way
    // round.
    return glm::normalize(from * (1 - part) + (glm::dot(from, to) < 0 ? -to : to) * part);
}

float SizeOf(const std::vector<Vector3>& values) {
    engine::Bounds box{values.front(), {}};
    for (const Vector3& value : values) box.Include(value);
    // The diagonal of the box around all values. The lower limit keeps ErrorOf from dividing by
    // zero when nothing moves.
    return std::max(glm::length(box.extents) * 2, 1e-6f);
}
float SizeOf(const std::vector<Quaternion>&) { return 1; }

/// Adds keys after `from` until straight lines are close enough, and ends with the key at `to`.
template <class Value>
void Refine(const Keys<Value>& keys, std::size_t first, float from, float to, float size, Keys<Value>& lines, int level = 0) {
    const Value begin = keys.At(first, from), end = keys.At(first, to);
    float error = 0;
    // Three places are compared, because a curve shaped like an S can cross the line exactly in
    // the middle and look straight there.
    for (const float part : {0.25f, 0.5f, 0.75f})
        error = std::max(error, ErrorOf(Line(begin, end, part), keys.At(first, from + (to - from) * part), size));
    // Halving stops after eight levels, so two keys of the file become at most 256 pieces, even
    // around a sudden jump.
    constexpr int mostLevels = 8;
    if (error > mostError && level < mostLevels) {
        const float middle = (from + to) / 2;
        Refine(keys, first, from, middle, size, lines, level + 1);
        Refine(keys, first, middle, to, size, lines, level + 1);
        return;
    }
    // Only the end is added, since the piece before has already added the beginning. That is why
    // the left half has to be refined before the right one: the times come out in order.
    lines.times.push_back(keys.times[first] + (keys.times[first + 1] - keys.times[first]) * to);
    lines.values.push_back(end);
}

template <class Value>
Keys<Value> Straighten(const Keys<Value>& keys, bool isStepped) {
    const float size = SizeOf(keys.values);
    Keys<Value> lines;
    lines.times.push_back(keys.times.front());
    lines.values.push_back(keys.values.front());
    for (std::size_t i = 0; i + 1 < keys.times.size(); ++i) {
        // Stepped keys hold their value until the next one, so there is no line to compare and
        // they are copied.
        if (isStepped) {
            lines.times.push_back(keys.times[i + 1]);
            lines.values.push_back(keys.values[i + 1]);
        } else {
            Refine(keys, i, 0, 1, size, lines);
        }
    }
    // A channel that never leaves its first value shrinks to a single key. The size is 1 here, so
    // the limit is absolute and not relative to the movement.
    const auto isFirst = [&](const Value& value) { return ErrorOf(value, lines.values.front(), 1) <= 1e-6f; };
    if (std::all_of(lines.values.begin(), lines.values.end(), isFirst)) {
        lines.times.resize(1);
        lines.values.resize(1);
    }
    return lines;
}

// In seconds. Clips that are longer usually have their times in milliseconds.
constexpr float longestClip = 3600;

/// Reads the keys of one channel. `convert` turns a row into a value.
template <class Value, class Convert>
Keys<Value> ReadKeys(const ModelFile& model, const tinygltf::AnimationSampler& sampler, Convert convert) {
    const auto& tables = model.GetModel().accessors;
    if (At(tables, sampler.input, "accessors").type != TINYGLTF_TYPE_SCALAR) throw ContentError("times expected");
    if (At(tables, sampler.output, "accessors").type != (Value::length() == 3 ? TINYGLTF_TYPE_VEC3 : TINYGLTF_TYPE_VEC4))
        throw ContentError(std::to_string(Value::length()) + " numbers a value expected");
    Keys<Value> keys;
    for (const auto& row : model.ReadRows(sampler.input)) {
        if (!std::isfinite(row[0]) || row[0] < 0) throw ContentError("a key without a valid time");
        // Two keys may have the same time; only a step backwards is refused.
        if (!keys.times.empty() && row[0] < keys.times.back()) throw ContentError("keys are out of order");
        if (row[0] > longestClip) throw ContentError(engine::Format("a key at {0} s, but clips last an hour at most", row[0]));
        keys.times.push_back(row[0]);
    }
    const ModelFile::Rows rows = model.ReadRows(sampler.output);
    const bool isCurved = sampler.interpolation == "CUBICSPLINE";
    // Curves have three rows a key, so 4 times need 12 rows.
    if (keys.times.empty() || rows.size() != keys.times.size() * (isCurved ? 3 : 1))
        throw ContentError("has " + std::to_string(keys.times.size()) + " times for " + std::to_string(rows.size()) + " values");
    for (std::size_t i = 0; i < rows.size(); ++i) {
        // One sum tests all four numbers, because a single infinite or undefined one makes the sum
        // not finite as well.
        if (!std::isfinite(rows[i][0] + rows[i][1] + rows[i][2] + rows[i][3])) throw ContentError("a value that is not finite");
        // The rows of a curve come as tangent before, value, tangent after: rows 0, 1 and 2 belong
        // to the first key, and row 3 starts the second.
        std::vector<Value>& part = !isCurved || i % 3 == 1 ? keys.values : i % 3 == 0 ? keys.in : keys.out;
        part.push_back(convert(rows[i]));
    }
    return keys;
}

void AddChannel(const ModelFile& model, const tinygltf::Animation& animation, const tinygltf::AnimationChannel& channel,
                engine::AnimationClip& clip) {
    const std::string& part = channel.target_path;
    // A channel without a node moves nothing. It is left out without a message, and doesn't make
    // the clip longer.
    if (channel.target_node < 0) return;
    // Called only for its check of the index, before PathOf uses it.
    At(model.GetModel().nodes, channel.target_node, "nodes");
    if (part != "translation" && part != "rotation" && part != "scale")
        return model.Warn("its clips move \"" + part + "\", which is left out");
    const tinygltf::AnimationSampler& sampler = At(animation.samplers, channel.sampler, "samplers");
    const std::string path = model.PathOf(channel.target_node);
    const bool isStepped = sampler.interpolation == "STEP";
    const auto add = [&](const auto& keys, auto method) {
        const auto lines = Straighten(keys, isStepped);
        (clip.*method)(path, lines.times, lines.values, isStepped);
        // Taken from the keys of the file, because a channel that stands still has only its first
        // key left after Straighten.
        clip.length = std::max(clip.length, keys.times.back());
    };
    if (part == "rotation") {
        // The file stores x, y, z, w, but the constructor takes w first.
        Keys<Quaternion> keys = ReadKeys<Quaternion>(
            model, sampler, [](const auto& row) { return ModelFile::Mirrored(Quaternion(row[3], row[0], row[1], row[2])); });
        // Only the values are brought to length 1. Tangents are changes, not rotations, and keep
        // their length. A value close to zero has no direction to keep, so it is refused.
        for (Quaternion& turn : keys.values) {
            const float length = glm::length(turn);
            if (!(length > 0.01f)) throw ContentError("a value that is not a rotation");
            turn = turn / length;
        }
        add(keys, &engine::AnimationClip::AddRotations);
    } else {
        // Positions are mirrored like the rest of the model. Scales are sizes along the axes,
        // which mirroring doesn't change.
        const bool isPlace = part == "translation";
        const Keys<Vector3> keys = ReadKeys<Vector3>(model, sampler, [&](const auto& row) {
            const Vector3 value(row[0], row[1], row[2]);
            return isPlace ? ModelFile::Mirrored(value) : value;
        });
        add(keys, isPlace ? &engine::AnimationClip::AddPositions : &engine::AnimationClip::AddScales);
    }
}

}    // namespace

std::vector<ModelClip> ReadClips(const ModelFile& model) {
    std::vector<ModelClip> clips;
    const auto& animations = model.GetModel().animations;
    for (std::size_t i = 0; i < animations.size(); ++i) {
        // An animation without a name is called by its index, such as "clip_0".
        const std::string own = AssetName(animations[i].name.empty() ? "clip_" + std::to_string(i) : animations[i].name);
        ModelClip clip{own, engine::MakeAsset<engine::AnimationClip>()};
        const auto isTaken = [&](const ModelClip& other) { return other.name == clip.name; };
        // Three animations called "walk" become "walk", "walk_2" and "walk_3". Each new name is
        // compared with all earlier clips, so it can't meet one that was already called "walk_2".
        for (int number = 2; std::any_of(clips.begin(), clips.end(), isTaken); ++number)
            clip.name = own + "_" + std::to_string(number);
        for (std::size_t k = 0; k < animations[i].channels.size(); ++k) {
            try {
                AddChannel(model, animations[i], animations[i].channels[k], *clip.clip);
            } catch (const ContentError& error) {
                throw ContentError("animations[" + std::to_string(i) + "].channels[" + std::to_string(k) + "]: " + error.what());
            }
        }
        clips.push_back(std::move(clip));
    }
    return clips;
}

// The name joins model and clip, as in "hero_walk.clip", and ActorContent looks clips up by this
// form. It also reads the length and sets isLooping in the record, so both have to be there beside
// the encoded keys.
Asset MakeClipAsset(const ModelFile& model, const ModelClip& clip) {
    Asset asset = MakeRawAsset(AssetName(model.GetPath().stem().string()) + "_" + clip.name + ".clip", "AnimationClip",
                               clip.clip->EncodeBones(), model.GetPath());
    asset.record["length"] = clip.clip->length;
    asset.record["isLooping"] = clip.clip->isLooping;
    return asset;
}

}    // namespace builder
