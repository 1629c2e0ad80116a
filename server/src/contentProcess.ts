import { takeOverContents } from "./contents.ts";
import { connect } from "./database/migrate.ts";

// The words need a gigabyte that nobody wants afterwards, so `start.ts` gives them a process of their own.
const db = connect(process.env["CONTENT_DATABASE"]!);
await takeOverContents(db);
await db.close();
process.exit();
