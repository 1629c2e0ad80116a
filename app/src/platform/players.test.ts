/*
 * Checks with note-taking players who is told to wait, go on or pause, and in which order. The
 * list of players outlives a test, so each test takes its own out at the end.
 */
import { expect, test, vi } from "vitest";
import { joinPlayers, makeRoom, pauseOthers } from "./players";

/** A player that notes what it is told. */
function player(name: string, told: string[]) {
  const note = (what: string) => () => void told.push(`${name} ${what}`);
  return { pause: note("pauses"), giveWay: note("waits"), goOn: note("goes on") };
}

test("films and music wait for the last of those who speak", () => {
  vi.useFakeTimers();
  const told: string[] = [];
  const leave = [joinPlayers(player("film", told)), joinPlayers(player("music", told))];
  const [first, second] = [makeRoom(), makeRoom()];
  // Drops the four "waits" that two guests have caused with two players.
  told.length = 0;
  first();
  first(); // whoever ends twice counts once
  vi.runAllTimers();
  expect(told).toEqual([]);
  second();
  // Comes within the 300 ms after `second`, so the pending `goOn` is cancelled and each player
  // goes on once, not twice.
  makeRoom()(); // the meaning after the word
  vi.runAllTimers();
  expect(told).toEqual(["film waits", "music waits", "film goes on", "music goes on"]);
  leave.forEach((go) => go());
  vi.useRealTimers();
});

test("whoever begins pauses all others, but none whose page is gone", () => {
  const told: string[] = [];
  const [film, music, gone] = [player("film", told), player("music", told), player("gone", told)];
  const leave = [joinPlayers(film), joinPlayers(music)];
  joinPlayers(gone)();
  pauseOthers(film);
  expect(told).toEqual(["music pauses"]);
  leave.forEach((go) => go());
});
