import { useLayoutEffect, useRef } from "react";
import type { PhoneSettings } from "../contract";
import type { SmallWindow } from "../core/MainApp";
import type { Phone } from "../core/Phone";
import { watchFields } from "./DomTarget";

const CATCHING = { pointerEvents: "auto", visibility: "visible" };

function around({ width, height, right, bottom }: SmallWindow, screen: PhoneSettings["screen"]) {
  const [top, left] = [screen.height - height - bottom, screen.width - width - right];
  return `inset(${top}px ${right}px ${bottom}px ${left}px round 18px)`;
}

/** The main app; over another app only its transparent or its small window is to be seen. */
export function MainAppFrame({ phone }: { phone: Phone }) {
  const frame = useRef<HTMLIFrameElement>(null);
  const { hasOverlay, small } = phone.main;
  const isInFront = phone.front === "main";
  const isOver = (hasOverlay || small !== null) && !isInFront;
  useLayoutEffect(() => {
    const element = frame.current;
    element?.contentDocument?.documentElement.toggleAttribute("data-over", isOver);
    // The click of the touch that closes the window must not land in the app beneath.
    return isOver ? () => void element?.animate([CATCHING, CATCHING], 300) : undefined;
  }, [isOver]);

  const { screen } = phone.settings.now;
  return (
    <iframe
      ref={frame}
      name="main"
      className="app"
      data-shown={isInFront || isOver}
      data-over={isOver}
      // Whatever is beside the small window can be touched.
      style={{ clipPath: isOver && small && !hasOverlay ? around(small, screen) : undefined }}
      src="./main.html"
      title="Talvoran"
      onLoad={({ currentTarget }) => {
        const { contentDocument } = currentTarget;
        if (!contentDocument) return;
        watchFields(phone, contentDocument);
        contentDocument.addEventListener("click", () => {
          if (phone.main.small && !phone.main.hasOverlay) phone.show("main");
        });
      }}
    />
  );
}
