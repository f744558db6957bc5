interface ReleaseNote {
  title: string;
  text: string;
  /** SVG path of the icon, in a view box of 48 by 48 units. */
  iconPath: string;
  iconColor: string;
}

const RELEASE_NOTES: ReleaseNote[] = [
  {
    title: "Dictate instead of typing",
    text: "Pauses, filler words and corrections are left out of your text.",
    iconPath: "M12 21v6M18 16v16M24 11v26M30 17v14M36 21v6",
    iconColor: "#e8effe",
  },
  {
    title: "Dictate in another language",
    text: "Touch and hold the microphone, then slide to Translate.",
    iconPath:
      "M11 15h14M18 11.5V15M23 15a16 16 0 0 1-11 12M14 19a14 14 0 0 0 8 7M24 37l6-15 6 15M26 32.5h8",
    iconColor: "#e5f6ee",
  },
  {
    title: "Edit text by voice",
    text: "Tap the pen and say what to change.",
    iconPath: "M14 34l2-8 15-15a4.2 4.2 0 0 1 6 6L22 32zM28 14l6 6",
    iconColor: "#fdf0e3",
  },
];

export const releaseNotesHtml = `<ul class="notes">${RELEASE_NOTES.map(
  ({ title, text, iconPath, iconColor }) =>
    `<li><svg viewBox="0 0 48 48" fill="none" stroke="#111" stroke-width="2.6" stroke-linecap="round" stroke-linejoin="round"><rect width="48" height="48" rx="14" fill="${iconColor}" stroke="none"/><path d="${iconPath}"/></svg><div><h2>${title}</h2><p>${text}</p></div></li>`,
).join("")}</ul>`;
