/*
 * Binds the tutor's server paths to functions. A session is begun through a fixed path; the calls
 * about one session go through `callAbout`, whose paths have an `:id` to be filled in.
 */
import { callAbout, callTo } from "./callTo";

/** An outside model may want to think. */
const patienceMs = 90_000;
/**
 * Two and a half minutes: beginning a session may take a minute longer than `patienceMs` allows.
 */
const beginMs = 150_000;

export const getTutorCapabilities = callTo("/kq/seed/socratic/capabilities", patienceMs);
export const recognizeLesson = callTo("/kq/seed/socratic/recognize", patienceMs);
/**
 * Passes no time of its own, so the default of `callTo` holds.
 */
export const findLesson = callTo("/kq/seed/socratic/lesson");
export const beginTutorSession = callTo("/kq/seed/socratic/session", beginMs);
export const getTutorHistory = callTo("/kq/seed/socratic/history", patienceMs);

export const getTutorSession = callAbout("/kq/seed/socratic/session/:id", patienceMs);
export const sendTutorAnswer = callAbout("/kq/seed/socratic/session/:id/answer", patienceMs);
export const askTutorHint = callAbout("/kq/seed/socratic/session/:id/hint", patienceMs);
export const finishTutorSession = callAbout("/kq/seed/socratic/session/:id/finish", patienceMs);
export const sendTutorAudio = callAbout("/kq/seed/socratic/session/:id/audio", patienceMs);
export const setTutorFavorite = callAbout("/kq/seed/socratic/session/:id/favorite", patienceMs);
export const getTutorFavorites = callAbout("/kq/seed/socratic/session/:id/favorites", patienceMs);
