import { showToast } from "./dialogs";

export type PickedPicture = {
  /** JPEG, without the "data:" in front. */
  base64: string;
  width: number;
  height: number;
};

function pickFiles({ source = "album", multiple = false }: { source?: "camera" | "album"; multiple?: boolean }) {
  const input = Object.assign(document.createElement("input"), { type: "file", accept: "image/*", multiple });
  if (source === "camera") input.capture = "environment";
  // iPhones forget one that stands nowhere.
  input.hidden = true;
  document.body.append(input);
  return new Promise<File[]>((resolve) => {
    input.addEventListener("change", () => resolve([...(input.files ?? [])]));
    input.addEventListener("cancel", () => resolve([]));
    input.click();
  }).finally(() => input.remove());
}

/** Small enough to travel, upright, and without the place and time that a phone writes into its pictures. */
async function compress(file: File, longestSide: number): Promise<PickedPicture> {
  // Older iPhones know no such wish, and turn it by themselves.
  const bitmap = await createImageBitmap(file, { imageOrientation: "from-image" }).catch(() => createImageBitmap(file));
  const scale = Math.min(1, longestSide / Math.max(bitmap.width, bitmap.height));
  const canvas = Object.assign(document.createElement("canvas"), {
    width: Math.round(bitmap.width * scale),
    height: Math.round(bitmap.height * scale),
  });
  const context = canvas.getContext("2d")!;
  context.fillStyle = "white"; // JPEG knows no transparency and would make it black
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  bitmap.close();
  return { base64: canvas.toDataURL("image/jpeg", 0.8).split(",", 2)[1]!, width: canvas.width, height: canvas.height };
}

/**
 * One picture from the camera or the album, nothing when she chose none, `null` when hers can't be read and she knows.
 * Call it right from a tap: browsers open no picker otherwise.
 */
export async function pickPicture({
  source = "album",
  longestSide = 1600,
}: { source?: "camera" | "album"; longestSide?: number } = {}) {
  const [file] = await pickFiles({ source });
  return file && read(file, longestSide);
}

/** Several from the album at once; those that can't be read are left out, with a word about it. */
export async function pickPictures(longestSide = 1600): Promise<PickedPicture[]> {
  const pictures = await Promise.all((await pickFiles({ multiple: true })).map((file) => read(file, longestSide)));
  return pictures.filter((picture) => picture !== null);
}

async function read(file: File, longestSide: number) {
  try {
    return await compress(file, longestSide);
  } catch {
    showToast("这张图片打不开，请换一张");
    return null;
  }
}
