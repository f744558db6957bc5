import { useEffect, useRef, useState } from "react";
import type { InAppBrowserOptions } from "../../src/foundation/native/InAppBrowserModule";
import type { Phone } from "../core/Phone";
import { CloseIcon } from "./icons";
import "./web-page.css";

/** A web page over the main app. It slides out with its last picture. */
export function WebPage({ phone }: { phone: Phone }) {
  const open = phone.main.webPage;
  const [shown, setShown] = useState<InAppBrowserOptions | null>(null);
  if (open && open !== shown) setShown(open);
  if (!shown) return null;
  return (
    <section
      className="web-page"
      aria-label="Web page"
      data-open={open !== null}
      onAnimationEnd={() => !phone.main.webPage && setShown(null)}
    >
      <Page key={shown.url} phone={phone} options={shown} />
    </section>
  );
}

function Page({ phone, options }: { phone: Phone; options: InAppBrowserOptions }) {
  const { url, showTitle, toolbarColor, hideAddressBar } = options;
  const frame = useRef<HTMLIFrameElement>(null);
  const [title, setTitle] = useState("");
  useEffect(() => {
    const hear = ({ source, data }: MessageEvent<{ title?: unknown; link?: unknown }>) => {
      if (source !== frame.current?.contentWindow) return;
      if (typeof data?.title === "string") setTitle(data.title);
      // A page can open this app only, and nothing else on the phone.
      if (typeof data?.link === "string" && data.link.startsWith("talvoran:"))
        phone.open(data.link);
    };
    window.addEventListener("message", hear);
    return () => window.removeEventListener("message", hear);
  }, [phone]);
  useEffect(
    () => () => {
      // A frame that leaves takes the focus along, and without it nothing can be copied.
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
      <iframe ref={frame} src={url} title={title || host} />
    </>
  );
}
