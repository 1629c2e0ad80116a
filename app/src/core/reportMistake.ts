/*
 * Sends an error to the server with the places in the code and the page where it happened, after
 * checking it against a stored list of today's messages.
 */
import { readStored, writeStored } from "../platform/storage";
import { askQuietly } from "./apiClient";
import { dayOf } from "./days";
import { DeviceIdentity } from "./deviceIdentity";
import { accessToken } from "./session";

const key = "reportedMistakes";
const mostADay = 5;

/** Whoever runs the server hears of our own mistakes, of each once a day and of five at most. */
export async function reportMistake(error: unknown) {
  // Anything can be thrown, so what isn't an Error is turned into one first.
  const { message, stack = "" } = error instanceof Error ? error : new Error(String(error));
  const today = dayOf(Date.now());
  const kept = readStored<{ day: string; messages: string[] }>(key);
  const messages = kept?.day === today ? kept.messages : [];
  if (messages.length >= mostADay || messages.includes(message)) return;
  // Kept before it is sent, so a mistake whose report fails isn't tried again that day.
  writeStored(key, { day: today, messages: [...messages, message] });
  // Keeps the stack lines that end in a line and column number, with or without a closing bracket.
  const places = stack.split("\n").filter((line) => /:\d+:\d+\)?$/.test(line));
  const mistake = {
    message: message.slice(0, 300),
    at: places.join("\n").replaceAll(location.origin, "").slice(0, 1000),
    page: location.hash.split("?", 1)[0]!.slice(1, 200),
    build: String(DeviceIdentity.build),
  };
  await askQuietly("/kq/analytics/mistake", mistake, { timeoutMs: 10_000, token: accessToken() });
}
