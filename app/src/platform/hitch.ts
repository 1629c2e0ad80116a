/**
 * What can't be done now, with a sentence for the learner. Any other error is our own mistake: she never reads its
 * message, and whoever runs the server hears of it.
 */
export class Hitch extends Error {}
