import type { VoiceHistoryModel } from "./VoiceHistoryModel";

/** The dictations of one day. */
export interface VoiceHistorySection {
  /** For example, "Wed Jan 07 2026". */
  dateString: string;
  timestamp: number;
  data: VoiceHistoryModel[];
}

/** Groups history rows by day without changing their order. */
export function groupHistorySections(rows: VoiceHistoryModel[]): VoiceHistorySection[] {
  const sections = new Map<string, VoiceHistorySection>();
  let section: VoiceHistorySection | undefined;
  let dayStart = 0;
  let dayEnd = 0;
  for (const row of rows) {
    const timestamp = Number(row.raw.created_at) || Date.now();
    // Format the date only when the day changes, because formatting every row would be much slower.
    if (!section || timestamp < dayStart || timestamp >= dayEnd) {
      const day = new Date(timestamp);
      const dateString = day.toDateString();
      dayStart = day.setHours(0, 0, 0, 0);
      dayEnd = day.setDate(day.getDate() + 1);
      section = sections.get(dateString) ?? { dateString, timestamp, data: [] };
      sections.set(dateString, section);
    }
    section.data.push(row);
  }
  return [...sections.values()];
}
