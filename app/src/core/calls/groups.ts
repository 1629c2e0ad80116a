/*
 * Gives typed functions for study groups, their members, ladder and posts; nothing is kept or
 * queued, so each call needs a network and its failure reaches the caller.
 */
import { callTo } from "./callTo";

export const listOpenGroups = callTo("/kq/seed/study/group/list/open");
export const listJoinedGroups = callTo("/kq/seed/study/group/list/me");
export const listCreatedGroups = callTo("/kq/seed/study/group/list/mine");
export const getGroupLadder = callTo("/kq/seed/study/group/ladder");
export const createGroup = callTo("/kq/seed/study/group/add");
export const joinGroupByCode = callTo("/kq/seed/study/group/add/user");
/**
 * The path is that of deleteGroup with /user added: without that ending the call would address the
 * group instead of one member.
 */
export const removeGroupUser = callTo("/kq/seed/study/group/remove/user");
export const deleteGroup = callTo("/kq/seed/study/group/remove");
export const getGroupDetail = callTo("/kq/seed/study/group/detail");
export const getGroupMemberWords = callTo("/kq/seed/study/group/detail/user");
export const updateGroup = callTo("/kq/seed/study/group/update");
export const updateGroupUserName = callTo("/kq/seed/study/group/update/user");
export const checkGroupMatch = callTo("/kq/seed/study/group/match");
export const listGroupPosts = callTo("/kq/seed/study/group/posts/list");
export const publishGroupPost = callTo("/kq/seed/study/group/posts/publish");
/**
 * Asks a word book path, not a group path, so a change to the book calls in books.ts may concern
 * it too.
 */
export const getBooksByIds = callTo("/kq/seed/word/book/ids");
