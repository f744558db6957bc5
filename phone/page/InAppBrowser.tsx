import { useEffect, useRef, useState } from "react";
import type { InAppBrowserOptions } from "../../src/foundation/native/InAppBrowserModule";
import type { Phone } from "../core/Phone";
import { CloseIcon } from "./icons";
import "./web-page.css";

/** Displays a web page over the main app. A closed page stays visible while it slides out. */
export function InAppBrowser({ phone }: { phone: Phone }) {
  const openPage = phone.main.webPage;
  const [visiblePage, setVisiblePage] = useState<InAppBrowserOptions | null>(null);
  if (openPage && openPage !== visiblePage) setVisiblePage(openPage);
  if (!visiblePage) return null;
  return (
    <section
      className="web-page"
      aria-label="Web page"
      data-open={openPage !== null}
      onAnimationEnd={() => !phone.main.webPage && setVisiblePage(null)}
    >
      <BrowserPage key={visiblePage.url} phone={phone} options={visiblePage} />
    </section>
  );
}

function BrowserPage({ phone, options }: { phone: Phone; options: InAppBrowserOptions }) {
  const { url, showTitle, toolbarColor, hideAddressBar } = options;
  const frameRef = useRef<HTMLIFrameElement>(null);
  const [title, setTitle] = useState("");
  useEffect(() => {
    const handleMessage = ({ source, data }: MessageEvent<{ title?: unknown; link?: unknown }>) => {
      if (source !== frameRef.current?.contentWindow) return;
      if (typeof data?.title === "string") setTitle(data.title);
      // Web pages can open Talvoran, but no other apps.
      if (typeof data?.link === "string" && data.link.startsWith("talvoran:"))
        phone.openLink(data.link);
    };
    window.addEventListener("message", handleMessage);
    return () => window.removeEventListener("message", handleMessage);
  }, [phone]);
  useEffect(
    () => () => {
      // Removing a focused iframe also takes the focus from the window. Restore it, because
      // browsers forbid copying text without it.
      if (!document.hasFocus()) window.focus();
    },
    [],
  );
  const host = new URL(url).host || "Web page";
  return (
    <>
      <header style={{ backgroundColor: toolbarColor }}>
        <button type="button" aria-label="Close" onClick={() => phone.main.closeWebPage()}>
          <CloseIcon />
        </button>
        <div>
          <h2>{showTitle && title ? title : host}</h2>
          {!hideAddressBar && title && <p>{host}</p>}
        </div>
      </header>
      <iframe ref={frameRef} src={url} title={title || host} />
    </>
  );
}
