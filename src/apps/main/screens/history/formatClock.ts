const pad = (value: number) => String(value).padStart(2, "0");

/** As in "09:05 PM". By hand: the system's own way would be the slowest part of a row. */
export function formatClock(time: Date): string {
  const hours = time.getHours();
  return `${pad(hours % 12 || 12)}:${pad(time.getMinutes())} ${hours < 12 ? "AM" : "PM"}`;
}
