// npm run sql: asks the database of the server that is running. A statement ends with ";", Ctrl+C ends it all.
import { readFileSync } from "node:fs";
import { createInterface } from "node:readline";
import pg from "pg";

const read = (file) => readFileSync(`${process.env.DATA_DIR || "data"}/database/cluster/${file}`, "utf8");
const own = () =>
  `postgres://velmo:${read("password")}@127.0.0.1:${Number(read("postmaster.pid").split("\n")[3])}/postgres`;
const client = new pg.Client(process.env.DATABASE_URL || own());
await client.connect();
const lines = createInterface({ input: process.stdin, output: process.stdout, prompt: "sql> " });
lines.prompt();
let text = "";
for await (const line of lines) {
  text += `${line}\n`;
  if (/;\s*(--.*)?$/.test(line)) {
    try {
      const { command, rowCount, rows } = [await client.query(text)].flat().at(-1);
      if (rows.length) console.table(rows);
      console.log(command, rowCount);
    } catch (error) {
      console.error(error.message);
    }
    text = "";
  }
  lines.prompt();
}
await client.end();
