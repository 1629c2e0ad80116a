/** How a sound is made, in one line that can be followed with a phone in the hand. British signs; American ones mean the same mouth. */
const tips: Record<string, string> = {
  iː: "嘴角往两边拉，像微笑，声音拉长。",
  i: "嘴角轻轻往两边拉，短一点。",
  ɪ: "嘴放松，舌头别抬太高，短短一声。",
  e: "嘴张开一指宽，舌尖碰下牙。",
  æ: "嘴巴张大，下巴往下放，嘴角拉开。",
  ʌ: "嘴自然张开，短促的“啊”。",
  ə: "嘴和舌头都放松，轻轻带过。",
  ɜː: "舌头放平，嘴微微张开，声音拉长。",
  ɑː: "嘴张大，舌头往后放低，声音拉长。",
  ɒ: "嘴唇稍稍收圆，短短一声。",
  ɔː: "嘴唇收圆往前，声音拉长。",
  ʊ: "嘴唇稍圆，放松，短短一声。",
  uː: "嘴唇收圆往前撅，声音拉长。",
  eɪ: "先张嘴，再滑向微笑，别停在一半。",
  aɪ: "先把嘴张大，再滑向微笑。",
  ɔɪ: "先收圆嘴唇，再滑向微笑。",
  aʊ: "先把嘴张大，再慢慢收圆。",
  əʊ: "从放松的嘴滑向圆圆的小嘴。",
  ɪə: "先微笑，再放松嘴巴。",
  eə: "先张开嘴，再放松，声音拉长。",
  ʊə: "先收圆嘴唇，再放松。",
  p: "双唇闭紧，再用气冲开，声带不振动。",
  b: "双唇闭紧，声带先振动，再张开。",
  t: "舌尖顶住上牙床，再用气弹开。",
  d: "舌尖顶住上牙床，声带振动，再弹开。",
  k: "舌根顶住上面，再用气冲开。",
  ɡ: "舌根顶住上面，声带振动，再放开。",
  f: "上牙轻碰下嘴唇，吹气。",
  v: "上牙轻碰下嘴唇，吹气，同时声带振动。",
  θ: "舌尖轻轻放在上下牙之间，吹气。",
  ð: "舌尖轻轻放在上下牙之间，声带振动。",
  s: "牙齿合拢，舌尖靠近牙床，气从缝里出来。",
  z: "和 /s/ 一样的嘴形，声带振动，像蜜蜂。",
  ʃ: "嘴唇往前撅，像叫人安静的“嘘”。",
  ʒ: "嘴唇往前撅，声带振动。",
  h: "张开嘴，轻轻哈一口气。",
  tʃ: "嘴唇往前撅，舌尖顶住牙床，再冲开。",
  dʒ: "嘴唇往前撅，声带振动，再放开。",
  m: "双唇闭紧，声音从鼻子出来。",
  n: "舌尖顶住上牙床，声音从鼻子出来。",
  ŋ: "舌根抬起，嘴别闭，声音从鼻子出来。",
  l: "舌尖顶住上牙床，声音从舌头两边出来。",
  r: "舌尖往后卷，哪儿也不碰，嘴唇稍圆。",
  j: "嘴角拉开，舌头抬高，很快滑过去。",
  w: "嘴唇收得很圆，再马上张开。",
};
const british: Record<string, string> = { oʊ: "əʊ", g: "ɡ", ɜːr: "ɜː", ər: "ə", ɑ: "ɑː", ɔ: "ɔː", u: "uː", ɹ: "r" };

/**
 * The sound that a sign names, as recordings and pictures of mouths know it, and the sign as she reads it; letters may
 * stand for several sounds: the first.
 */
export function soundIn(phonic = ""): { name: string; sign: string } | undefined {
  for (let length = 3; length; length--) {
    const sign = phonic.slice(0, length);
    const name = british[sign] ?? sign;
    if (name in tips) return { name, sign };
  }
  return undefined;
}

export const tipFor = (sound: string) => tips[sound];
