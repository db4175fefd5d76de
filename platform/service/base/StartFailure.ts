/** The service cannot start, for a reason that the message tells in one sentence, with what to do about it. */
export class StartFailure extends Error {}
