/*
 * Gives typed functions for the learner's cards, their categories and ladder, and for studying
 * card books in sessions that are started, loaded and committed; no answer is kept for use without
 * a network.
 */
import { callTo } from "./callTo";

export const getCardCategories = callTo("/kq/seed/card/list/sys/category");
export const getCategoryCards = callTo("/kq/seed/card/list/sys/category/detail");
export const listMyCards = callTo("/kq/seed/card/list/my/v2");
/** One `requestId` for each card that she wants: a retry costs nothing. */
export const drawCard = callTo("/kq/seed/card/my/newone");
export const hasNewCard = callTo("/kq/seed/card/my/hasnew");
export const getCardLadder = callTo("/kq/seed/card/list/my/win");

export const listCardBooks = callTo("/kq/seed/card/books/list");
export const getCardBook = callTo("/kq/seed/card/books/detail");
export const startCardSession = callTo("/kq/seed/card/books/session/start");
export const loadCardSession = callTo("/kq/seed/card/books/session/load");
/**
 * Gives up after 8 seconds. A timeout doesn't tell whether the server has already stored the
 * commit.
 */
export const commitCardSession = callTo("/kq/seed/card/books/session/commit", 8000);
