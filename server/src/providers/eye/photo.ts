/** The pictures that phones take and keep, by how their files begin. Everything else may be a program for whoever draws it. */
export function isPhoto(file: Uint8Array) {
  const begin = Buffer.from(file.subarray(0, 12)).toString("latin1");
  const kinds = ["\xff\xd8\xff", "\x89PNG", "RIFF....WEBP", "....ftyp(heic|heix|heif|mif1|msf1|avif)"];
  return new RegExp(`^(${kinds.join("|")})`, "s").test(begin);
}
