interface PhoneFrameOptions {
  width: number;
  height: number;
  /** Width of the phone's screen. The screen is centred and extends to the bottom edge. */
  screenWidth: number;
  top: number;
  edgeWidth: number;
  radius: number;
}

/** Returns the SVG of the upper part of a phone, with a transparent area for the video. */
export function renderPhoneFrame({
  width,
  height,
  screenWidth,
  top,
  edgeWidth,
  radius,
}: PhoneFrameOptions): string {
  const left = (width - screenWidth) / 2;
  const outer = createArchPath(
    left - edgeWidth,
    top - edgeWidth,
    screenWidth + 2 * edgeWidth,
    radius + edgeWidth,
    height,
  );
  const inner = createArchPath(left, top, screenWidth, radius, height);
  const right = left + screenWidth + edgeWidth;
  return `<svg width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
    <defs>
      <linearGradient id="metal" x1="0" x2="1" y1="0" y2="0.4">
        <stop offset="0" stop-color="#3b404d"/><stop offset="0.5" stop-color="#1d2027"/>
        <stop offset="1" stop-color="#343845"/>
      </linearGradient>
    </defs>
    <rect x="${right - 2}" y="196" width="6" height="88" rx="3" fill="#2a2e38"/>
    <rect x="${right - 2}" y="318" width="6" height="52" rx="3" fill="#2a2e38"/>
    <path fill="url(#metal)" fill-rule="evenodd" d="${outer}${inner}"/>
    <path fill="#0d0f14" fill-rule="evenodd" d="${createArchPath(left - edgeWidth + 4, top - edgeWidth + 4, screenWidth + 2 * edgeWidth - 8, radius + edgeWidth - 4, height)}${inner}"/>
  </svg>`;
}

/** Returns the SVG path of a rectangle that is rounded only at the top. */
function createArchPath(
  x: number,
  y: number,
  width: number,
  radius: number,
  bottom: number,
): string {
  return `M${x} ${bottom}V${y + radius}a${radius} ${radius} 0 0 1 ${radius} ${-radius}h${width - 2 * radius}a${radius} ${radius} 0 0 1 ${radius} ${radius}V${bottom}z`;
}
