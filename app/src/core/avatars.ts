const folder = "/resource/zuzozaz/img/headImage/";
export const avatarAddress = (name: string) => `${folder}${name}.png`;

const numbered = (sign: string, first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, at) => `${sign}${first + at}`);
const zolu = ["flower", "eyes-closed", "laughing", "thinking", "looking-up", "glasses", "flower-glasses"];

/** The faces among which a learner chooses, and the one that stands for each set. */
export const avatarSets = [
  { label: "可爱😊", sign: "m12", avatars: numbered("m", 1, 19) },
  { label: "爱美丽", sign: "n13", avatars: numbered("n", 12, 28) },
  { label: "小哥哥", sign: "n4", avatars: numbered("n", 1, 11) },
  {
    label: "Velmo熊丫",
    sign: "zolu-flower",
    avatars: [...numbered("vq", 1, 3), ...zolu.map((mood) => `zolu-${mood}`)],
  },
] as const;

/** Some are drawn for a square, and lose their ears in a circle. */
export const isSquare = (address: string) => address.indexOf("vq") > 0;
