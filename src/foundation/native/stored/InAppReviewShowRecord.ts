/** Whether people have been asked for their opinion on this phone. */
export interface InAppReviewShowRecord {
  hasShowed: boolean;
  showedAt?: number;
}
