import { buildTexts } from "@velmo/content";

await buildTexts();
process.exit();
