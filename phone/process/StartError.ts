/** What a person has to put right before the phone can start; the message says how. */
export class StartError extends Error {}
