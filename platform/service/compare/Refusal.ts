/** A document cannot be compared, for a reason that the message tells its owner. Any other failure is a fault. */
export class Refusal extends Error {}
