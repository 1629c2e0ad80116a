import chromium from "./playwright.config.ts";

/** `npm run pictures`: the README's pictures, taken anew from the running app. */
export default { ...chromium, testMatch: "pictures.ts", workers: 1 };
