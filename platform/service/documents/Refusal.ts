/** A document cannot be used as asked, for a reason that the message tells its owner. Any other failure is a fault. */
export class Refusal extends Error {}
