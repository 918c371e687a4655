/*
 * Mixes written parts into two buffers of fixed length, one for each side, and turns them into
 * 16-bit samples. A character's place in its part gives its time, and notes, drums and other
 * sounds all end in the same adding step, so parts can be laid over each other in any order. An
 * echo repeats just what is there already, so it comes after the parts it is meant for. Loudness
 * is measured over the whole mix and therefore comes last before the samples are taken.
 */
#include "tools/sound/recording.h"

#include <algorithm>

// '0' gives 0, '9' gives 9, 'a' gives 10, and 'c' is an octave above '0'.
static int note_of(char sign) { return sign <= '9' ? sign - '0' : sign - 'a' + 10; }

Recording::Recording(std::size_t steps, double seconds_per_step, unsigned rate)
    : rate_(rate),
      step_(seconds_per_step),
      left_(std::size_t(double(steps) * seconds_per_step * rate)),
      right_(left_.size()) {}

void Recording::add(const char* part, const Voice& voice, int lowest) {
    // What a sample keeps of the loudness before it. 0.693 is the natural logarithm of 2, so after
    // `fade` seconds about half is left.
    const double fade = 1 - 0.693 / (voice.fade * rate_);
    for (std::size_t at = 0; part[at]; at++) {
        if (part[at] == '.') continue;
        std::size_t steps = 1;
        while (part[at + steps] == '.') steps++;
        // From 55 Hz up by twelfth roots of two: 12 half tones give 110 Hz. The sum must not be
        // negative, as power() takes no steps down.
        const double pitch = 55 * power(1.0594630943592953, lowest + note_of(part[at]));
        const std::size_t start = std::size_t(double(at) * step_ * rate_);
        // A step and a half longer than written, so a note fades under the next one.
        const std::size_t ring = std::size_t((double(steps) + 1.5) * step_ * rate_);
        double loud = 1;
        for (std::size_t i = 0; i < ring; i++, loud *= fade) {
            const double turns = pitch * double(i) / rate_;
            // Rises over 200 samples and falls over the last 2000, since a sudden start or stop
            // would click.
            const double edge = std::min({1.0, double(i) / 200, double(ring - i) / 2000});
            double sound = 0;
            for (int k = 0; k < 4; k++) sound += voice.overtones[k] * tone(turns * (k + 1));
            put(start + i, sound * loud * edge * voice.left, sound * loud * edge * voice.right);
        }
    }
}

void Recording::add_drums(const char* part, double loudness) {
    const auto struck = [&](double seconds, double start, double end, double noisiness) {
        return drum(int(seconds * rate_), start, end, noisiness, rate_);
    };
    const Wave kick = struck(0.18, 190, 42, 0.02), snare = struck(0.16, 260, 150, 0.75),
               tick = struck(0.04, 3000, 2500, 0.85);
    // The place counts even for characters that are no drum, so they serve as rests.
    for (std::size_t at = 0; part[at]; at++) {
        const Wave* wave = part[at] == 'k' ? &kick : part[at] == 's' ? &snare : part[at] == 't' ? &tick : nullptr;
        if (!wave) continue;
        add_sound(double(at), *wave, loudness * (part[at] == 't' ? 0.35 : 1));
    }
}

void Recording::add_sound(double step, const Wave& wave, double loudness) {
    const std::size_t start = std::size_t(step * step_ * rate_);
    for (std::size_t i = 0; i < wave.size(); i++) put(start + i, wave[i] * loudness, wave[i] * loudness);
}

// The end rings on into the beginning: tracks are repeated.
void Recording::put(std::size_t at, double left, double right) {
    // In a track of 1000 samples, 1010 lands on 10. The track must not be empty, or this divides
    // by zero.
    left_[at % left_.size()] += left;
    right_[at % right_.size()] += right;
}

// Works in place, so later samples pick up echoes made earlier. At strength 0.3 a sound on the
// left returns at 0.3 on the right, then at 0.09 on the left. From 1 on it would not die away.
void Recording::echo(double seconds, double strength) {
    const std::size_t delay = std::size_t(seconds * rate_);
    for (std::size_t i = delay; i < left_.size(); i++) {
        left_[i] += strength * right_[i - delay];
        right_[i] += strength * left_[i - delay];
    }
}

void Recording::make_loud() {
    constexpr double kPeak = 0.92;  // what compresses it may add a little
    double peak = 0;
    for (const Wave* side : {&left_, &right_})
        for (const double sample : *side) peak = std::max({peak, sample, -sample});
    // Silence stays silence; there is nothing to divide by.
    if (peak == 0) return;
    // One factor for both sides, which keeps the balance between them.
    for (Wave* side : {&left_, &right_})
        for (double& sample : *side) sample *= kPeak / peak;
}

std::vector<std::int16_t> Recording::samples() const {
    std::vector<std::int16_t> samples;
    samples.reserve(left_.size() * 2);
    for (std::size_t i = 0; i < left_.size(); i++)
        for (double value : {left_[i], right_[i]})
            samples.push_back(std::int16_t(std::clamp(value, -1.0, 1.0) * 32000));
    return samples;
}
