/** Usage statistics of a user. The server calculates them and defines these names. */
export interface UserUsage {
  total_words: number;
  total_audio_seconds: number;
  avg_wpm: number;
  mins_saved: number;
}
