/** Signs that a font may draw as a picture: ranges of code points, as pairs of first and last. */
const pictographs = `
  a9 a9 ae ae 203c 203c 2049 2049 2122 2122 2139 2139 2194 2199 21a9 21aa 231a 231b 2328 2328 2388 2388 23cf 23cf 23e9 23f3
  23f8 23fa 24c2 24c2 25aa 25ab 25b6 25b6 25c0 25c0 25fb 25fe 2600 2605 2607 2612 2614 2685 2690 2705 2708 2712 2714 2714
  2716 2716 271d 271d 2721 2721 2728 2728 2733 2734 2744 2744 2747 2747 274c 274c 274e 274e 2753 2755 2757 2757 2763 2767
  2795 2797 27a1 27a1 27b0 27b0 27bf 27bf 2934 2935 2b05 2b07 2b1b 2b1c 2b50 2b50 2b55 2b55 3030 3030 303d 303d 3297 3297
  3299 3299 1f000 1f0ff 1f10d 1f10f 1f12f 1f12f 1f16c 1f171 1f17e 1f17f 1f18e 1f18e 1f191 1f19a 1f1ad 1f1ff 1f201 1f20f
  1f21a 1f21a 1f22f 1f22f 1f232 1f23a 1f23c 1f23f 1f249 1f53d 1f546 1f64f 1f680 1f6ff 1f774 1f77f 1f7d5 1f7ff 1f80c 1f80f
  1f848 1f84f 1f85a 1f85f 1f888 1f88f 1f8ae 1f8ff 1f90c 1f93a 1f93c 1f945 1f947 1faff 1fc00 1fffd`;

const ranges = pictographs.trim().split(/\s+/);
const picture = `[${ranges.map((code, i) => (i % 2 ? "-" : "") + `\\u{${code}}`).join("")}]`;
const dressed = `${picture}[\\ufe0e\\ufe0f\\u{1f3fb}-\\u{1f3ff}]*`;

/** A flag, a keycap, or a picture with whatever is joined to it: each is one sign on paper. */
const EMOJI_CLUSTER_PATTERN = new RegExp(
  `[\\u{1f1e6}-\\u{1f1ff}]{2}|[#*0-9]\\ufe0f?\\u20e3|${dressed}(?:\\u200d${dressed})*(?:[\\u{e0020}-\\u{e007e}]+\\u{e007f})?`,
  "gu",
);

/** The signs of a text one by one: a cluster as a whole, any other character alone. */
export function segmentEmoji(text: string) {
  const signs: { text: string; emoji: boolean }[] = [];
  const plain = (part: string) => signs.push(...Array.from(part, (character) => ({ text: character, emoji: false })));
  let end = 0;
  for (const found of text.matchAll(EMOJI_CLUSTER_PATTERN)) {
    plain(text.slice(end, found.index));
    signs.push({ text: found[0], emoji: true });
    end = found.index + found[0].length;
  }
  plain(text.slice(end));
  return signs;
}
