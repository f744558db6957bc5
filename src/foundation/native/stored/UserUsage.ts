/** What the server counts for a user, under its own names. */
export interface UserUsage {
  total_words: number;
  total_audio_seconds: number;
  avg_wpm: number;
  mins_saved: number;
}
