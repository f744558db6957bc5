import { useLayoutEffect, useRef } from "react";
import type { PhoneSettings } from "../contract";
import type { PictureInPictureWindow } from "../core/MainApp";
import type { Phone } from "../core/Phone";
import { watchTextFields } from "./DomTextField";

const BLOCK_CLICKS_STYLE = { pointerEvents: "auto", visibility: "visible" };

function getClipPath(
  { width, height, right, bottom }: PictureInPictureWindow,
  screen: PhoneSettings["screen"],
) {
  const [top, left] = [screen.height - height - bottom, screen.width - width - right];
  return `inset(${top}px ${right}px ${bottom}px ${left}px round 18px)`;
}

/**
 * Displays the main app. While another app is in the foreground, only the main app's overlay or
 * picture-in-picture window is visible.
 */
export function MainAppFrame({ phone }: { phone: Phone }) {
  const frameRef = useRef<HTMLIFrameElement>(null);
  const { hasOverlay, pictureInPicture } = phone.main;
  const isInForeground = phone.foregroundApp === "main";
  const isOverOtherApp = (hasOverlay || pictureInPicture !== null) && !isInForeground;
  const isShown = isInForeground || isOverOtherApp;
  // While the frame fades out, it stays transparent. Otherwise, the app's page would be visible for
  // a moment.
  const isTransparentRef = useRef(false);
  if (isShown) isTransparentRef.current = isOverOtherApp;
  const isTransparent = isTransparentRef.current;
  useLayoutEffect(() => {
    const { contentDocument } = frameRef.current ?? {};
    contentDocument?.documentElement.toggleAttribute("data-over", isTransparent);
  }, [isTransparent]);
  useLayoutEffect(() => {
    const element = frameRef.current;
    // Block clicks for 300 ms after the window has closed. Otherwise, the tap that closed the
    // window would also click the app below.
    return isOverOtherApp
      ? () => void element?.animate([BLOCK_CLICKS_STYLE, BLOCK_CLICKS_STYLE], 300)
      : undefined;
  }, [isOverOtherApp]);

  const { screen } = phone.settings.current;
  return (
    <iframe
      ref={frameRef}
      name="main"
      className="app"
      data-shown={isShown}
      data-over={isTransparent}
      // Clip the iframe to the picture-in-picture window, so that touches outside the window reach
      // the app below.
      style={{
        clipPath:
          isOverOtherApp && pictureInPicture && !hasOverlay
            ? getClipPath(pictureInPicture, screen)
            : undefined,
      }}
      src="./main.html"
      title="Talvoran"
      onLoad={({ currentTarget }) => {
        const { contentDocument } = currentTarget;
        if (!contentDocument) return;
        watchTextFields(phone, contentDocument);
        contentDocument.addEventListener("click", () => {
          if (phone.main.pictureInPicture && !phone.main.hasOverlay) phone.showApp("main");
        });
      }}
    />
  );
}
