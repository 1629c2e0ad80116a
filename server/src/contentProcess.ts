import { takeOverContents } from "./contents.ts";
import { connect } from "./database/migrate.ts";

// The build needs a gigabyte that nobody wants afterwards, so `main.ts` gives it a process of its own.
const db = connect(process.env["CONTENT_DATABASE"]!);
await takeOverContents(db);
await db.close();
process.exit();
