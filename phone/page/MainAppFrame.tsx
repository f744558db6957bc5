import { useLayoutEffect, useRef } from "react";
import type { Phone } from "../core/Phone";
import { watchFields } from "./DomTarget";

const CATCHING = { pointerEvents: "auto", visibility: "visible" };

/** The main app; over another app only its transparent window is to be seen. */
export function MainAppFrame({ phone }: { phone: Phone }) {
  const frame = useRef<HTMLIFrameElement>(null);
  const isInFront = phone.front === "main";
  const isOver = phone.main.hasOverlay && !isInFront;
  useLayoutEffect(() => {
    const element = frame.current;
    element?.contentDocument?.documentElement.toggleAttribute("data-over", isOver);
    // The click of the touch that closes the window must not land in the app beneath.
    if (isOver) return () => void element?.animate([CATCHING, CATCHING], 300);
  }, [isOver]);
  return (
    <iframe
      ref={frame}
      name="main"
      className="app"
      data-shown={isInFront || isOver}
      data-over={isOver}
      src="./main.html"
      title="Talvoran"
      onLoad={({ currentTarget }) => {
        if (currentTarget.contentDocument) watchFields(phone, currentTarget.contentDocument);
      }}
    />
  );
}
