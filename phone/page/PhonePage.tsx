import {
  type MouseEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useReducer,
  useRef,
  useState,
} from "react";
import type { Phone } from "../core/Phone";
import { DomTarget, watchFields } from "./DomTarget";
import { Drawer } from "./Drawer";
import { HomeScreen } from "./HomeScreen";
import { BackIcon, HomeIcon, SettingsIcon } from "./icons";
import { Keyboard } from "./Keyboard";
import { keepFocus } from "./keepFocus";
import { MainAppFrame } from "./MainAppFrame";
import type { Notes } from "./Notes";
import { NotesApp } from "./NotesApp";
import { PromptSheet } from "./PromptSheet";
import { ShareSheet } from "./ShareSheet";
import { StatusBar } from "./StatusBar";
import { SystemSettings } from "./SystemSettings";
import { WebPage } from "./WebPage";

/** The phone's body around its screen, in layout points. */
const BEZEL = 14;
const CHIN = 52;
/** Free space around it. */
const MARGIN = 12;

export function PhonePage({ phone, notes }: { phone: Phone; notes: Notes }) {
  usePhoneChanges(phone);
  const { screen, darkMode } = phone.settings.now;
  const size = { width: screen.width + 2 * BEZEL, height: screen.height + BEZEL + CHIN };
  const scale = useScale(size.width, size.height);
  const place = useRef<HTMLDivElement>(null);
  const [isDrawerOpen, setDrawerOpen] = useState(false);
  const { trouble } = phone.microphone;
  useEffect(() => {
    // What helps stands there.
    if (trouble) setDrawerOpen(true);
  }, [trouble]);

  useEffect(() => {
    phone.vibrate = () => shake(place.current);
    watchFields(phone, document, (element) =>
      element === notes.element
        ? notes.targetFor(notes.element)
        : new DomTarget(element, phone.settings.now.host.bundleId),
    );
  }, [phone, notes]);

  return (
    <div className="desk" onMouseDown={keepFocusBeside}>
      <div
        ref={place}
        className="place"
        style={{ width: size.width * scale, height: size.height * scale }}
      >
        <section
          className="phone"
          aria-label="Phone"
          data-front={phone.front}
          data-dark={darkMode}
          style={{ ...size, padding: BEZEL, transform: `scale(${scale})` }}
        >
          <div className="screen" style={{ width: screen.width, height: screen.height }}>
            <HomeScreen phone={phone} />
            <NotesApp notes={notes} shown={phone.front === "notes"} />
            <SystemSettings phone={phone} />
            <MainAppFrame phone={phone} />
            <WebPage phone={phone} />
            <StatusBar phone={phone} />
            <Keyboard phone={phone} />
            <ShareSheet phone={phone} />
            <PromptSheet phone={phone} />
          </div>
          <div className="chin" style={{ height: CHIN }}>
            <Control label="Back" onPress={() => phone.back()}>
              <BackIcon />
            </Control>
            <Control label="Home" onPress={() => phone.home()}>
              <HomeIcon />
            </Control>
            <Control label="Settings" onPress={() => setDrawerOpen(!isDrawerOpen)}>
              <SettingsIcon />
            </Control>
          </div>
        </section>
      </div>
      <Drawer phone={phone} isOpen={isDrawerOpen} close={() => setDrawerOpen(false)} />
    </div>
  );
}

/** People click beside the phone to come back to its window. */
function keepFocusBeside(event: MouseEvent): void {
  if (!(event.target as Element).closest(".screen, .drawer select")) event.preventDefault();
}

function Control(props: { label: string; onPress: () => void; children: ReactNode }) {
  return (
    <button type="button" aria-label={props.label} onMouseDown={keepFocus} onClick={props.onPress}>
      {props.children}
    </button>
  );
}

function usePhoneChanges(phone: Phone): void {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useLayoutEffect(() => phone.subscribe(redraw), [phone]);
}

/** What a hand would feel. */
function shake(element: HTMLElement | null): void {
  if (matchMedia("(prefers-reduced-motion: reduce)").matches) return;
  // With the next picture: a change right now would hold back the text of the key.
  requestAnimationFrame(() =>
    element?.animate({ translate: ["0", "0 0.8px", "0 -0.5px", "0"] }, { duration: 60 }),
  );
}

/** As large as the window allows, and never larger than life. */
function useScale(width: number, height: number): number {
  const [scale, setScale] = useState(1);
  useLayoutEffect(() => {
    const resize = () => {
      // The window's own size grows with a page that is too wide for a phone's browser.
      const { clientWidth, clientHeight } = document.documentElement;
      setScale(
        Math.min(1, (clientHeight - 2 * MARGIN) / height, (clientWidth - 2 * MARGIN) / width),
      );
    };
    resize();
    window.addEventListener("resize", resize);
    return () => window.removeEventListener("resize", resize);
  }, [width, height]);
  return scale;
}
