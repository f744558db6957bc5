/** A user's statistics as the server calculates them, by their names on the server. */
export interface UserUsage {
  total_words: number;
  total_audio_seconds: number;
  avg_wpm: number;
  mins_saved: number;
}
