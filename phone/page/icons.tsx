import type { ReactNode } from "react";

function LineIcon({ size = 20, children }: { size?: number; children: ReactNode }) {
  return (
    <svg
      aria-hidden="true"
      width={size}
      height={size}
      viewBox="0 0 20 20"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.6"
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {children}
    </svg>
  );
}

export const BackIcon = () => (
  <LineIcon>
    <path d="M12.5 4 6.5 10l6 6" />
  </LineIcon>
);

export const HomeIcon = () => (
  <LineIcon>
    <circle cx="10" cy="10" r="5.6" />
  </LineIcon>
);

export const SettingsIcon = () => (
  <LineIcon>
    <path d="M3.5 6.5h7M15 6.5h1.5M3.5 13.5H5M9.5 13.5h7" />
    <circle cx="12.8" cy="6.5" r="2.2" />
    <circle cx="7.2" cy="13.5" r="2.2" />
  </LineIcon>
);

export const ShiftIcon = () => (
  <LineIcon>
    <path d="M10 3.5 4 10h3v5.5h6V10h3z" />
  </LineIcon>
);

export const DeleteIcon = () => (
  <LineIcon>
    <path d="M7 4.5h10v11H7L2.5 10zM10 8l4 4M14 8l-4 4" />
  </LineIcon>
);

export const ReturnIcon = () => (
  <LineIcon>
    <path d="M16 5v5.5H4M7.5 7 4 10.5 7.5 14" />
  </LineIcon>
);

export const PlayIcon = () => (
  <svg aria-hidden="true" width="20" height="20" viewBox="0 0 20 20" fill="currentColor">
    <path d="M6.5 4.6v10.8c0 .7.8 1.2 1.4.8l8.2-5.4c.5-.4.5-1.2 0-1.6L7.9 3.8c-.6-.4-1.4 0-1.4.8z" />
  </svg>
);

export const StopIcon = () => (
  <svg aria-hidden="true" width="20" height="20" viewBox="0 0 20 20" fill="currentColor">
    <rect x="5" y="5" width="10" height="10" rx="2" />
  </svg>
);

export const MicrophoneIcon = () => (
  <svg
    aria-hidden="true"
    width="10"
    height="14"
    viewBox="0 0 10 14"
    fill="none"
    stroke="currentColor"
  >
    <rect x="3" y=".8" width="4" height="7.4" rx="2" fill="currentColor" stroke="none" />
    <path d="M1 6.4a4 4 0 0 0 8 0M5 10.5v2.7" strokeWidth="1.2" strokeLinecap="round" />
  </svg>
);

export const WifiIcon = () => (
  <svg aria-hidden="true" width="15" height="12" viewBox="0 0 15 12" fill="currentColor">
    <path d="M7.5 11.5 14.6 3a11 11 0 0 0-14.2 0z" />
  </svg>
);

export const NoNetworkIcon = () => (
  <svg aria-hidden="true" width="15" height="12" viewBox="0 0 15 12">
    <path
      d="M7.5 10.7 13.7 3.2a10 10 0 0 0-12.4 0z"
      fill="none"
      stroke="currentColor"
      opacity=".55"
    />
    <path d="m2 .8 11 10.4" stroke="currentColor" strokeWidth="1.3" strokeLinecap="round" />
  </svg>
);

export const BatteryIcon = () => (
  <svg aria-hidden="true" width="10" height="14" viewBox="0 0 10 14" fill="currentColor">
    <path d="M3.2.5h3.6v1.2h1.4c.6 0 1 .4 1 1v9.8c0 .6-.4 1-1 1H1.8c-.6 0-1-.4-1-1V2.7c0-.6.4-1 1-1h1.4z" />
  </svg>
);

export const NotesAppIcon = () => (
  <svg aria-hidden="true" viewBox="0 0 48 48">
    <rect width="48" height="48" rx="13" fill="#ffd35c" />
    <rect x="11" y="10" width="26" height="28" rx="4.5" fill="#fffdf6" />
    <path
      d="M16.5 18h15M16.5 24h15M16.5 30h8.5"
      stroke="#b98a17"
      strokeWidth="2.4"
      strokeLinecap="round"
    />
  </svg>
);

export const CloseIcon = () => (
  <LineIcon>
    <path d="M5 5l10 10M15 5 5 15" />
  </LineIcon>
);

export const StarIcon = () => (
  <svg aria-hidden="true" width="34" height="34" viewBox="0 0 20 20" fill="currentColor">
    <path d="M10 2.2l2.3 4.9 5.3.7-3.9 3.7 1 5.3L10 14.2l-4.7 2.6 1-5.3-3.9-3.7 5.3-.7z" />
  </svg>
);

export const FileIcon = () => (
  <LineIcon>
    <path d="M11.5 2.8H6a2 2 0 0 0-2 2v10.4a2 2 0 0 0 2 2h8a2 2 0 0 0 2-2V7.3zM11.5 2.8v4.5H16" />
  </LineIcon>
);
