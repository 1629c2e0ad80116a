import chromium from "./playwright.config.ts";

/** The engine of iPhones, by WebDriver: Playwright only runs the journeys and the server here. */
export default { ...chromium, testMatch: "iphones.ts", workers: 1 };
