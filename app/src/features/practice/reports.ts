import { learnerKey } from "../../core/kept";
import { accountNumber } from "../../core/session";
import { readStored, writeStored } from "../../platform/storage";
import { withReport, type WordTestSession } from "./report";

const getWordTestReportsKey = (owner: string) => learnerKey("word-test-reports-v1", owner);
// For a phone whose store is full: the reports of this visit can still be read.
const unstored = new Map<string, WordTestSession[]>();

/** This learner's ten newest reports, the newest first. */
export function loadWordTestReports(owner = accountNumber()): WordTestSession[] {
  const shelf = getWordTestReportsKey(owner);
  const stored = unstored.get(shelf) ?? readStored<WordTestSession[]>(shelf);
  return Array.isArray(stored) ? stored.filter((report) => report?.id && Array.isArray(report.words)) : [];
}

export const findWordTestReport = (id: string) => loadWordTestReports().find((report) => report.id === id);

/** Keeps it with the learner who practised, whoever is signed in by now. False when it can't outlive this visit. */
export function saveWordTestReport(session: WordTestSession) {
  const shelf = getWordTestReportsKey(session.owner);
  const reports = withReport(loadWordTestReports(session.owner), session);
  const isStored = writeStored(shelf, reports);
  if (isStored) unstored.delete(shelf);
  else unstored.set(shelf, reports);
  return isStored;
}
