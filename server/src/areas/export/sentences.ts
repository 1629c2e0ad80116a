import type { SentenceExportBody } from "@velmo/protocol";
import { cut, ink, measureTextBlock, page, Paper, usable, type TextBlock } from "./paper.ts";

const numbers = 30;
const muted = "#5c6a70";
const between = 12;

/** Sentences one under another, each with its Chinese, or in one language to be said in the other. */
export async function buildSentencePdf({ sentenceList, exportType, pdfTitle, inTraditional }: SentenceExportBody) {
  const title = pdfTitle?.trim() || "句子";
  const paper = new Paper(title);
  const heading = measureTextBlock(title, usable, 16);
  paper.drawTextBlock(heading, page.margin, paper.y, usable);
  paper.y += heading.height + between;
  for (const [place, { en, ch }] of sentenceList.entries()) {
    const texts = [
      ...(exportType === "ch" ? [] : [{ text: en, size: 13, color: ink, font: "phonetic" as const }]),
      ...(exportType === "en" ? [] : [{ text: ch, size: 11, color: muted, font: "chinese" as const }]),
    ].filter(({ text }) => text.trim());
    const blocks = texts.map(({ text, size, color, font }) =>
      measureTextBlock([{ text, color }], usable - numbers, size, font),
    );
    const height = blocks.reduce((sum, block) => sum + block.height, 0);
    if (height > paper.room && height < page.height / 2) paper.newPage();
    paper.drawTextBlock(
      measureTextBlock([{ text: `${place + 1}.`, color: muted }], numbers, 11),
      page.margin,
      paper.y + 1.5,
    );
    for (const block of blocks) draw(paper, block);
    paper.y += between;
  }
  return paper.finish({ numberASinglePage: false, ...(inTraditional && { inTraditional }) });
}

/** What doesn't fit goes on overleaf. */
function draw(paper: Paper, block: TextBlock) {
  const lines = Math.floor(paper.room / block.leading);
  const [now, later] = cut(block, lines);
  paper.drawTextBlock(now, page.margin + numbers, paper.y);
  paper.y += now.height;
  if (!later.lines.length) return;
  paper.newPage();
  draw(paper, later);
}
