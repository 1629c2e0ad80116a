import { Refusal } from "../../http/refusal.ts";
import type { Queries } from "../../database/migrate.ts";
import { wishes, wishPictures } from "./tables.ts";

const readable = new Set(["jpeg", "png", "webp"]);

/** Made small, and without what a phone writes into its photos: place, time, owner. */
async function cleaned(base64: string) {
  const { default: sharp } = await import("sharp");
  const picture = Buffer.from(base64, "base64");
  try {
    const { format } = await sharp(picture, { limitInputPixels: 50_000_000 }).metadata();
    if (!readable.has(format)) throw new Error(format);
    const small = sharp(picture, { limitInputPixels: 50_000_000 })
      .rotate()
      .resize(1600, 1600, { fit: "inside", withoutEnlargement: true });
    return await small.webp({ quality: 80 }).timeout({ seconds: 10 }).toBuffer();
  } catch {
    throw new Refusal("图片无法读取，请换一张 JPG、PNG 或 WebP");
  }
}

/** Before the wish is stored, so that no transaction waits for a picture. */
export async function readWish({ content, images }: { content: string; images: string[] }) {
  if (!content.trim() && !images.length) throw new Refusal("请写下心愿，或添加一张图片");
  const pictures: Buffer[] = [];
  for (const image of images) pictures.push(await cleaned(image));
  return { content: content.trim(), pictures };
}

export async function storeWish(
  db: Queries,
  wish: { accountId: number; content: string; pictures: Buffer[]; sentAt: Date },
) {
  const { pictures, ...said } = wish;
  const [stored] = await db.insert(wishes).values(said).returning({ id: wishes.id });
  if (pictures.length)
    await db
      .insert(wishPictures)
      .values(pictures.map((picture, position) => ({ wishId: stored!.id, position, picture })));
}
