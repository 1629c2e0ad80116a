const charactersALine = 13;
const mostLines = 6;

const words = new Intl.Segmenter("zh", { granularity: "word" });

/** What stays together on a line: a word with the signs that belong to it. Only a longer one than a line is cut. */
function piecesOf(text: string) {
  const pieces: string[] = [];
  for (const { segment } of words.segment(text.replace(/\s+/g, " "))) {
    const belongsToLast = /^[\p{Pe}\p{Pf}\p{Po}]/u.test(segment) || /[\p{Ps}\p{Pi}]$/u.test(pieces.at(-1) ?? "");
    if (belongsToLast && pieces.length) pieces.push(pieces.pop()! + segment);
    else pieces.push(segment);
  }
  return pieces.flatMap((piece) => (widthOf(piece) > charactersALine ? piece.match(/.{1,12}/gu)! : piece));
}

const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

const widthOf = (piece: string) => [...piece].reduce((sum, sign) => sum + (sign.charCodeAt(0) < 0x7f ? 0.55 : 1), 0);

function broken(pieces: readonly string[], longest: number) {
  const lines = [""];
  for (const piece of pieces) {
    if (lines.at(-1) && widthOf(lines.at(-1)! + piece) > longest) lines.push("");
    if (piece !== " " || lines.at(-1)) lines[lines.length - 1] += piece;
  }
  return lines;
}

/** Lines that the note holds, about even: an English letter takes half the room of a character. */
export function noteLines(text: string) {
  const pieces = piecesOf(text);
  const lines = broken(pieces, charactersALine);
  if (lines.length > mostLines)
    return [...lines.slice(0, mostLines - 1), `${[...lines[mostLines - 1]!].slice(0, 11).join("")}…`]; // an emoji stays whole
  for (let width = Math.ceil(widthOf(text) / lines.length); width < charactersALine; width++) {
    const even = broken(pieces, width);
    if (even.length === lines.length) return even;
  }
  return lines;
}

/** A note on the classroom's board, in the colours of the app's pictures. It goes along in the reply, so nobody else can open it. */
export function taskPicture(group: string, task: string, heading: string) {
  const ink = "#6b2f1a";
  const lines = noteLines(task);
  const height = 96 + lines.length * 30;
  const texts = lines.map(
    (line, place) => `<text x="44" y="${132 + place * 30}" font-size="20">${escaped(line)}</text>`,
  );
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="360" height="${height + 92}" viewBox="0 0 360 ${height + 92}" font-family="sans-serif" fill="${ink}">
<rect x="4" y="4" width="352" height="${height + 84}" rx="20" fill="#c98d5e" stroke="${ink}" stroke-width="4"/>
<rect x="16" y="16" width="328" height="${height + 60}" rx="10" fill="#4f8f74"/>
<path d="M30 44H332L330 ${height + 52}H28Z" fill="${ink}" opacity=".3"/>
<path d="M28 40H330L332 ${height + 48}H30Z" fill="#fffdf7"/>
<path d="M28 100H331" stroke="#f6e4cf" stroke-width="3"/>
<circle cx="181" cy="43" r="10" fill="${ink}"/><circle cx="180" cy="41" r="9" fill="#ee7d5f"/><circle cx="177" cy="38" r="3" fill="#fff3cf"/>
<text x="44" y="82" font-size="22" font-weight="700">${heading}</text>
<text x="316" y="82" font-size="15" text-anchor="end" fill="#8a5a44">${escaped(noteLines(group)[0]!)}</text>
${texts.join("")}
<rect x="250" y="${height + 70}" width="54" height="12" rx="4" fill="#fff3cf" stroke="${ink}" stroke-width="3"/>
</svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
