import type { WordExportBody, WordExportRow } from "@velmo/protocol";
import { Refusal } from "../../http/refusal.ts";
import {
  cut,
  measureTextBlock,
  page,
  Paper,
  usable,
  xHeight,
  type TextBlock,
  type FontName,
  type TextPiece,
} from "./paper.ts";

/** What a layout prints from: the rows, what of them is wanted, and the letters' font. */
type Job = { rows: WordExportRow[]; shows: (digit: string) => boolean; letters: FontName; title: string; days: number };

const half = usable / 2;
const left = page.margin;
/** A fresh page's height. */
const whole = page.height - 2 * page.margin;

const spelling = (row: WordExportRow): TextPiece[] => row.letters.map(({ letter, color }) => ({ text: letter, color }));
const phonetics = (row: WordExportRow): TextPiece[] =>
  row.phonetics.map(({ phonetic, color }) => ({ text: phonetic, color }));
const pairs = <T>(list: T[]) =>
  Array.from({ length: Math.ceil(list.length / 2) }, (_, i) => list.slice(2 * i, 2 * i + 2));

/** A word list as a PDF. `columnType`: 1 list, 2 writing, 3 tracing, 4 cards, 5 review table. */
export async function buildWordListPdf(rows: WordExportRow[], request: WordExportBody) {
  if (!rows.length) throw new Refusal("没有可导出的单词，请刷新后重试");
  const layout = layouts[request.columnType];
  if (!layout) throw new Refusal("不支持的导出模板");
  const digits = request.detailType ?? (request.columnType === 5 ? "13" : "");
  const title = request.pdfTitle?.trim() ?? "";
  const paper = new Paper(title || "单词表");
  layout(paper, {
    rows,
    title,
    shows: (digit) => digits.includes(digit),
    letters: request.fontType === 2 ? "simple" : "written",
    days: request.reviewDays ?? 5,
  });
  return paper.finish({ ...request, numberASinglePage: request.columnType !== 1 });
}

const layouts: Record<number, (paper: Paper, job: Job) => void> = {
  1: list,
  2: (paper, job) => copybook(paper, job, { trace: false }),
  3: (paper, job) => copybook(paper, job, { trace: true }),
  4: cards,
  5: reviewTables,
};

/** A ruled table with an empty column to write in. A row longer than the page goes on overleaf. */
function list(paper: Paper, { rows, shows, letters, title }: Job) {
  const lineHeight = 16;
  const least = 29.37;
  const widths = [usable / 9, (2 * usable) / 9, (2 * usable) / 9, usable / 3, usable / 9];
  const heading = measureTextBlock(title || "单词表", usable, 14);
  const headed = Math.max(36.22, heading.height + 16);
  const startPage = () => {
    paper.drawTextBlock(heading, left, paper.y + 8, usable);
    paper.y += headed;
  };
  const tall = (cells: TextBlock[]) =>
    Math.max(...cells.map(({ lines, size }) => (lines.length ? size + (lines.length - 1) * lineHeight : 0)));
  const heightOf = (cells: TextBlock[]) => Math.max(least, tall(cells) + 10.5);
  startPage();
  for (const [i, row] of rows.entries()) {
    const [word, sound] = [shows("1") ? spelling(row) : [], shows("2") ? phonetics(row) : []];
    const texts: [string | TextPiece[], number, FontName][] = [
      [String(i + 1), 12, "phonetic"],
      [word, uncut(word, widths[1]! - 6, letters), letters],
      [sound, uncut(sound, widths[2]! - 6, "phonetic"), "phonetic"],
      [shows("3") ? row.translates.translate : "", 10, "chinese"],
      ["", 10, "chinese"],
    ];
    let cells = texts.map(([text, size, font], column) =>
      measureTextBlock(text, widths[column]! - 6, size, font, lineHeight),
    );
    if (heightOf(cells) > paper.room && heightOf(cells) <= whole - headed) {
      paper.newPage();
      startPage();
    }
    while (cells.some(({ lines }) => lines.length)) {
      if (paper.room < least) {
        paper.newPage();
        startPage();
      }
      const fitting = Math.max(1, Math.floor((paper.room - 22.5) / lineHeight) + 1);
      const parts = cells.map((cell) => cut(cell, fitting));
      const now = parts.map(([part]) => part);
      const height = heightOf(now);
      let x = left;
      for (const [column, cell] of now.entries()) {
        paper.box(x, paper.y, widths[column]!, height);
        const content = tall([cell]);
        paper.drawTextBlock(cell, x + 3, paper.y + (height - content) / 2 - 1.5, column < 3 ? widths[column]! - 6 : 0);
        x += widths[column]!;
      }
      paper.y += height;
      cells = parts.map(([, rest]) => rest);
    }
  }
}

/** The size at which each word stands on one line: a column is narrow, and a word with a lone last letter is hard to read. */
function uncut(pieces: TextPiece[], width: number, font: FontName) {
  const words = pieces
    .map(({ text }) => text)
    .join("")
    .split(" ");
  return (
    [12, 11, 10, 9].find((size) =>
      words.every((word) => measureTextBlock(word, width, size, font).lines.length === 1),
    ) ?? 9
  );
}

/** Four lines for each word, to write it or to trace it. On a page the words run down the left column first. */
function copybook(paper: Paper, { rows, shows, letters }: Job, { trace }: { trace: boolean }) {
  const meanings = trace && shows("3");
  const words = rows.map((row) => {
    const note = measureTextBlock(meanings ? row.translates.translate : "", half - 18, 9);
    return { row, note, height: meanings ? Math.max(60, note.height + 42) : 49 };
  });
  if (words.some(({ height }) => height > whole)) throw new Refusal("释义过长，请选择列表模式导出");
  for (let start = 0; start < words.length;) {
    if (start) paper.newPage();
    const lines = pageOf(words.slice(start, start + (meanings ? 24 : 30)));
    for (const line of lines) {
      for (const [column, { row, note }] of line.entries()) {
        const x = left + column * half + 5;
        staff(paper, x);
        if (shows("1"))
          writeOnStaff(
            paper,
            trace ? spelling(row).map(({ text }) => ({ text, color: "#eeafa2" })) : spelling(row),
            x + 2,
            letters,
          );
        if (meanings) paper.drawTextBlock(note, x + 2, paper.y + 39);
      }
      paper.y += heightOfLine(line);
    }
    start += lines.flat().length;
  }
}

const heightOfLine = (line: { height: number }[]) => Math.max(...line.map(({ height }) => height));

/** As many of the words as one page holds, in lines of two: the second column goes on where the first one ends. */
function pageOf<Word extends { height: number }>(words: Word[]): Word[][] {
  const down = Math.ceil(words.length / 2);
  const lines = words.slice(0, down).map((word, i) => [word, ...words.slice(down + i, down + i + 1)]);
  const fits = lines.reduce((sum, line) => sum + heightOfLine(line), 0) <= whole;
  return fits ? lines : pageOf(words.slice(0, -1));
}

const lane = 8;

function staff(paper: Paper, x: number) {
  for (const line of [1, 2, 3, 4])
    paper.rule([x, paper.y + line * lane], [x + half - 12, paper.y + line * lane], line === 3 ? "#e89c9c" : "#7fce3d");
}

/** Letters stand on the third line, and the small ones fill the middle lane. */
function writeOnStaff(paper: Paper, word: TextPiece[], x: number, letters: FontName) {
  const block = onOneLine(word, half - 16, lane / xHeight(letters), letters);
  paper.drawTextBlock(block, x, paper.y + 3 * lane - block.size);
}

/** Letters as large as the lines ask for, smaller for a long word. */
function onOneLine(word: TextPiece[], width: number, wantedSize: number, letters: FontName) {
  for (let size = wantedSize; size >= 8; size--) {
    const block = measureTextBlock(word, width, size, letters);
    if (block.lines.length === 1) return block;
  }
  throw new Refusal("单词过长，请选择列表模式导出");
}

/** Two coloured cards side by side, to cut out. */
function cards(paper: Paper, { rows, shows, letters }: Job) {
  const fills = ["#fff2d7", "#edf6fa", "#f5effa", "#eef6ed"];
  for (const [i, pair] of pairs(rows).entries()) {
    const contents = pair.map((row) => {
      const headline = [
        ...(shows("1") ? spelling(row).map((piece) => ({ ...piece, font: letters })) : []),
        { text: "  " },
        ...(shows("2") ? phonetics(row) : []),
      ];
      const below = [
        shows("3") && row.translates.translate,
        shows("4") && row.jiyi,
        shows("5") && row.enSentence,
        shows("5") && row.cnSentence,
      ].filter((text) => typeof text === "string" && text !== "");
      return [
        measureTextBlock(headline, half - 16, 12, "phonetic"),
        ...below.map((text) => measureTextBlock(text as string, half - 16, 9)),
      ];
    });
    const height = Math.max(
      118,
      ...contents.map((blocks) => blocks.reduce((sum, block) => sum + block.height + 4, 12)),
    );
    if (height > whole) throw new Refusal("卡片内容过长，请减少导出字段");
    if (height > paper.room) paper.newPage();
    for (const [side, blocks] of contents.entries()) {
      const x = left + side * half;
      paper.box(x, paper.y, half, height, { fill: fills[(2 * i + side) % 4]!, line: "#cccccc", thick: 0.45 });
      let top = paper.y + 7;
      for (const block of blocks) {
        paper.drawTextBlock(block, x + 8, top);
        top += block.height + 4;
      }
    }
    paper.y += height;
  }
}

/** Words left, meanings right, a column to tick for each day. More than a week goes on in a further table with all words. */
function reviewTables(paper: Paper, job: Job) {
  if (!Number.isInteger(job.days) || job.days < 1 || job.days > 31) throw new Refusal("复习天数须为 1 至 31 的整数");
  for (let firstDay = 1; firstDay <= job.days; firstDay += 7) {
    if (firstDay > 1) paper.newPage();
    reviewTable(paper, job, firstDay, Math.min(7, job.days - firstDay + 1));
  }
}

function reviewTable(paper: Paper, { rows, shows, title }: Job, firstDay: number, days: number) {
  const quarter = usable / 4;
  const lineHeight = 14;
  const least = 30;
  const heading = measureTextBlock(title || "记忆法复习表", usable, 14);
  if (heading.height > paper.room - 62) throw new Refusal("标题过长，请缩短后导出");
  paper.drawTextBlock(heading, left, paper.y, usable);
  paper.y += heading.height + 9;

  const header = () => {
    drawReviewRow(paper, 24, days, { header: true });
    for (const [side, name] of ["Word", "Meaning"].entries()) {
      const x = left + side * half;
      paper.drawTextBlock(measureTextBlock(name, quarter - 10, 11), x + 5, paper.y + 4);
      for (let day = 0; day < days; day++) {
        const label = measureTextBlock(
          [{ text: `D${firstDay + day}`, color: "#72321c" }],
          quarter / days + 4,
          days > 5 ? 8 : 10,
          "phonetic",
        );
        paper.drawTextBlock(label, x + quarter + (day * quarter) / days, paper.y + 6, quarter / days);
      }
    }
    paper.y += 24;
  };
  const startPage = () => {
    paper.newPage();
    header();
  };

  header();
  for (const row of rows) {
    let word = measureTextBlock(
      shows("1") ? row.letters.map(({ letter }) => ({ text: letter })) : "",
      quarter - 23,
      11,
      "phonetic",
      lineHeight,
    );
    let meaning = measureTextBlock(shows("3") ? row.translates.translate : "", quarter - 10, 10, "chinese", lineHeight);
    const lines = () => Math.max(word.lines.length, meaning.lines.length);
    const full = Math.max(least, lines() * lineHeight + 10);
    if (full > paper.room && full <= whole - 24) startPage();
    for (let first = true; lines() > 0; first = false) {
      if (paper.room < least) startPage();
      const part = Math.min(lines(), Math.floor((paper.room - 10) / lineHeight));
      const height = Math.max(least, part * lineHeight + 10);
      const top = paper.y + (height - part * lineHeight) / 2;
      drawReviewRow(paper, height, days, { tick: first ? top + lineHeight / 2 : undefined });
      const [wordNow, wordLater] = cut(word, part);
      const [meaningNow, meaningLater] = cut(meaning, part);
      paper.drawTextBlock(wordNow, left + 18, top);
      paper.drawTextBlock(meaningNow, left + half + 5, top);
      paper.y += height;
      [word, meaning] = [wordLater, meaningLater];
    }
  }
  // Room for words of her own.
  while (paper.room >= least) {
    drawReviewRow(paper, least, days, { tick: paper.y + least / 2 });
    paper.y += least;
  }
}

/** One row's frame: the days' ground, its lines, and the box to tick, which stands beside the word's first line. */
function drawReviewRow(
  paper: Paper,
  height: number,
  days: number,
  { header = false, tick }: { header?: boolean; tick?: number },
) {
  const brown = "#a7786d";
  const [quarter, top, bottom] = [usable / 4, paper.y, paper.y + height];
  for (const side of [0, 1]) {
    const x = left + side * half;
    paper.doc.rect(x + quarter, top, quarter, height).fill("#fff1dc");
    paper.rule([x, top], [x, bottom], brown, { thick: 0.6, dashed: side === 1 });
    for (let day = 0; day < days; day++) {
      const at = x + quarter + (day * quarter) / days;
      paper.rule([at, top], [at, bottom], brown, { thick: 0.6, dashed: true });
    }
  }
  paper.rule([left + usable, top], [left + usable, bottom], brown, { thick: 0.6 });
  for (const y of [top, bottom]) paper.rule([left, y], [left + usable, y], brown, { thick: 0.6, dashed: !header });
  if (tick) paper.box(left + 5, tick - 4, 8, 8, { fill: "#fff1dc", line: brown, thick: 0.6 });
}
