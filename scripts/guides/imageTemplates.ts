import { APP_ICON } from "./GuideRecorder";

const renderDiv = (style: string, content = "") => `<div style="${style}">${content}</div>`;
const renderSvg = (width: number, height: number, content: string) =>
  `<svg width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`;

/** Returns the eased progress (0 to 1) of `time` between `from` and `to`. */
const easeBetween = (time: number, from: number, to: number): number => {
  const progress = Math.min(1, Math.max(0, (time - from) / (to - from)));
  return progress * progress * (3 - 2 * progress);
};

const renderFinger = (x: number, y: number, size: number, opacity = 1) =>
  `<circle cx="${x}" cy="${y}" r="${size}" fill="#1d2230" fill-opacity="${0.22 * opacity}" stroke="#fff" stroke-opacity="${0.8 * opacity}" stroke-width="3"/>`;

/** Returns the HTML of a subtle background gradient. */
export const renderBackground = (top: string, middle: string, bottom: string): string =>
  renderDiv(
    `width:540px;height:1188px;background:
      radial-gradient(70% 36% at 88% 2%, ${top}, transparent),
      radial-gradient(80% 42% at 0% 34%, ${middle}, transparent),
      radial-gradient(90% 40% at 70% 100%, ${bottom}, transparent), #fff`,
  );

const WALLPAPER_STYLE = `background:
  radial-gradient(90% 90% at 85% 0%, rgb(255 190 150 / 85%), transparent 70%),
  radial-gradient(100% 110% at 0% 60%, rgb(80 120 255 / 90%), transparent 72%), #8a6cf0`;

const renderTextLine = (width: string, color: string, top = 0) =>
  renderDiv(`width:${width};height:18px;border-radius:9px;margin-top:${top}px;background:${color}`);

/**
 * Returns the HTML of a notification. It has grey bars instead of words, so that it suits every
 * language.
 */
export const renderNotification = (radius: number): string =>
  renderDiv(
    `position:relative;width:1029px;height:515px;overflow:hidden;${WALLPAPER_STYLE}`,
    renderDiv(
      `position:absolute;left:110px;right:110px;top:148px;display:flex;align-items:center;gap:36px;padding:44px;border-radius:${2.4 * radius}px;background:rgb(255 255 255 / 94%);box-shadow:0 24px 60px rgb(20 24 60 / 28%)`,
      renderDiv("width:118px;flex:none", APP_ICON) +
        renderDiv(
          "flex:1",
          renderTextLine("38%", "#1d2230") +
            renderTextLine("100%", "#c9cedb", 26) +
            renderTextLine("72%", "#c9cedb", 16),
        ),
    ),
  );

/** Returns the HTML of the lower part of a phone that displays the screenshot `screen`. */
export const renderKeyboardChooser = (screen: string): string =>
  renderDiv(
    `width:728px;height:736px;mask-image:linear-gradient(transparent, #000 150px)`,
    renderDiv(
      `width:631px;height:716px;margin:0 auto;border-radius:0 0 60px 60px;background:#14161d;overflow:hidden`,
      `<div style="width:595px;height:698px;margin:0 auto;border-radius:0 0 42px 42px;background:url(data:image/png;base64,${screen}) bottom/595px auto"></div>`,
    ),
  );

/** Returns a frame of an animation in which a finger turns on a switch. `time` goes from 0 to 1. */
export function renderSwitch(color: string, time: number): string {
  const switchProgress = easeBetween(time, 0.42, 0.5) - easeBetween(time, 0.94, 0.99);
  const fingerProgress = easeBetween(time, 0.15, 0.36) - easeBetween(time, 0.55, 0.75);
  const pressProgress = easeBetween(time, 0.38, 0.42) - easeBetween(time, 0.44, 0.5);
  return renderSvg(
    192,
    116,
    `<rect x="40" y="28" width="104" height="60" rx="30" fill="#c9cedb"/>
     <rect x="40" y="28" width="104" height="60" rx="30" fill="${color}" fill-opacity="${switchProgress}"/>
     <circle cx="${70 + 44 * switchProgress}" cy="58" r="23" fill="#fff"/>
     ${renderFinger(126 - 22 * (1 - fingerProgress), 74 + 60 * (1 - fingerProgress), 22 - 5 * pressProgress, fingerProgress)}`,
  );
}

const renderPhoneBottom = (width: number, height: number, screen: string) =>
  `<path d="M100 0v${height - 130}a70 70 0 0 0 70 70h${width - 340}a70 70 0 0 0 70-70V0z" fill="#14161d"/>
   <path d="M120 0v${height - 134}a52 52 0 0 0 52 52h${width - 344}a52 52 0 0 0 52-52V0z" fill="${screen}"/>`;

/**
 * Returns a frame of an animation in which a finger swipes along the bar at the bottom of the
 * screen to return to the previous app. `time` goes from 0 to 1.
 */
export function renderSwipeToPreviousApp(time: number): string {
  const swipeProgress = easeBetween(time, 0.25, 0.65);
  const fingerOpacity = easeBetween(time, 0.08, 0.2) - easeBetween(time, 0.68, 0.8);
  const offset = 480 * swipeProgress;
  return renderSvg(
    720,
    560,
    `<defs><clipPath id="screen"><path d="M120 0v426a52 52 0 0 0 52 52h376a52 52 0 0 0 52-52V0z"/></clipPath></defs>
     ${renderPhoneBottom(720, 560, "#fff")}
     <g clip-path="url(#screen)">
       <g transform="translate(${offset - 480})"><rect x="120" width="480" height="478" fill="#e7edff"/>
         <rect x="160" y="60" width="300" height="22" rx="11" fill="#8fa8f5"/><rect x="160" y="104" width="380" height="22" rx="11" fill="#c3d0fa"/><rect x="160" y="148" width="240" height="22" rx="11" fill="#c3d0fa"/></g>
       <g transform="translate(${offset})"><rect x="120" width="480" height="478" fill="#fff"/>
         <g transform="translate(312 130) scale(2)">${APP_ICON}</g></g>
     </g>
     <rect x="${270 + 60 * swipeProgress}" y="448" width="180" height="10" rx="5" fill="#1d2230"/>
     ${renderFinger(290 + 200 * swipeProgress, 452, 30, fingerOpacity)}`,
  );
}

/** Returns an image of the lower part of a phone, with the system's search button. */
export const renderSystemSearch = (): string =>
  renderSvg(
    720,
    560,
    `${renderPhoneBottom(720, 560, "#e7edff")}
     <rect x="270" y="352" width="180" height="64" rx="32" fill="#fff"/>
     <circle cx="312" cy="381" r="11" fill="none" stroke="#6b7182" stroke-width="5"/><path d="M320 389l10 10" stroke="#6b7182" stroke-width="5" stroke-linecap="round"/>
     <rect x="342" y="376" width="76" height="16" rx="8" fill="#c9cedb"/>
     <rect x="270" y="448" width="180" height="10" rx="5" fill="#1d2230"/>
     ${renderFinger(330, 384, 34)}`,
  );

const APP_ICON_SHAPES = {
  settings: `<rect width="60" height="60" rx="14" fill="#8d93a5"/><circle cx="30" cy="30" r="12" fill="none" stroke="#fff" stroke-width="5"/><path d="M30 9v7M30 44v7M9 30h7M44 30h7M15.2 15.2l5 5M39.8 39.8l5 5M15.2 44.8l5-5M39.8 20.2l5-5" stroke="#fff" stroke-width="5" stroke-linecap="round"/>`,
  tap: `<rect width="60" height="60" rx="14" fill="#3b6cff"/><path d="M15 15h12v12H15zM33 15h12v12H33zM15 33h12v12H15zM33 33h12v12H33z" fill="#fff" stroke="#fff" stroke-width="3" stroke-linejoin="round"/>`,
  keyboard: `<rect width="60" height="60" rx="14" fill="#8d93a5"/><rect x="11" y="18" width="38" height="25" rx="5" fill="#fff"/><path d="M18 26h.1M26 26h.1M34 26h.1M42 26h.1M22 35h16" stroke="#8d93a5" stroke-width="4" stroke-linecap="round"/>`,
  switch: `<rect x="2" y="13" width="56" height="34" rx="17" fill="#34b85a"/><circle cx="41" cy="30" r="14" fill="#fff"/>`,
};

export const renderAppIcon = (name: keyof typeof APP_ICON_SHAPES | "talvoran"): string =>
  name === "talvoran"
    ? renderDiv("width:60px;height:60px", APP_ICON)
    : renderSvg(60, 60, APP_ICON_SHAPES[name]);

const renderModeCard = (background: string, drawing: string) =>
  `<div style="width:720px;height:396px;display:flex;align-items:flex-end;justify-content:center;background:${background}">${renderSvg(720, 270, drawing)}</div>`;

const SOUND_WAVES = [58, 118, 84, 46, 30]
  .flatMap((height, index) =>
    [-1, 1].map((side) => ({ height, x: 360 + side * (92 + 26 * index) })),
  )
  .map(
    ({ height, x }) =>
      `<path d="M${x} ${135 - height / 2}v${height}" stroke="#1f5df2" stroke-opacity="${0.25 + height / 240}" stroke-width="10" stroke-linecap="round"/>`,
  )
  .join("");

/** Images of the three dictation modes (dictate, translate and edit), without any words. */
export const modeImages = {
  dictate: renderModeCard(
    "radial-gradient(70% 90% at 50% 110%, #bcd0ff, transparent), #eef3ff",
    `${SOUND_WAVES}
     <rect x="304" y="91" width="112" height="88" rx="44" fill="#111"/>
     <rect x="349" y="110" width="22" height="34" rx="11" fill="#fff"/><path d="M340 132a20 20 0 0 0 40 0M360 152v9" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round"/>`,
  ),
  translate: renderModeCard(
    "radial-gradient(80% 90% at 20% 110%, #cfd4ff, transparent), #f1f1ff",
    `<rect x="220" y="50" width="190" height="96" rx="30" fill="#fff"/><path d="M250 84h128M250 112h84" stroke="#b9c0d6" stroke-width="14" stroke-linecap="round"/>
     <rect x="310" y="126" width="190" height="96" rx="30" fill="#1f5df2"/><path d="M340 160h84M340 188h128" stroke="#fff" stroke-opacity="0.8" stroke-width="14" stroke-linecap="round"/>`,
  ),
  edit: renderModeCard(
    "radial-gradient(80% 90% at 80% 110%, #c9e6fb, transparent), #edf7fe",
    `<rect x="230" y="40" width="260" height="190" rx="34" fill="#fff"/><path d="M266 84h188M266 186h110" stroke="#b9c0d6" stroke-width="14" stroke-linecap="round"/>
     <rect x="256" y="112" width="172" height="46" rx="12" fill="#1f5df2" fill-opacity="0.16"/><path d="M272 135h140" stroke="#1f5df2" stroke-width="14" stroke-linecap="round"/><path d="M432 104v62" stroke="#1f5df2" stroke-width="6" stroke-linecap="round"/>`,
  ),
};
