/** Whether the app has already asked the user for a rating on this device. */
export interface InAppReviewShowRecord {
  hasShowed: boolean;
  showedAt?: number;
}
