/** Whether the user has been asked to rate the app on this device. */
export interface InAppReviewShowRecord {
  hasShowed: boolean;
  showedAt?: number;
}
