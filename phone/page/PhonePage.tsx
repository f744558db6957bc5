import {
  type CSSProperties,
  useEffect,
  useLayoutEffect,
  useReducer,
  useRef,
  useState,
} from "react";
import { KEYBOARD_HEIGHT } from "../contract";
import type { Phone } from "../core/Phone";
import { DomTarget, watchFields } from "./DomTarget";
import { Drawer } from "./Drawer";
import { HomeScreen } from "./HomeScreen";
import { BackIcon, HomeIcon } from "./icons";
import { NotesApp } from "./NotesApp";
import type { Notes } from "./notes";
import { PromptSheet } from "./PromptSheet";
import { StatusBar } from "./StatusBar";
import type { Frames } from "./startPhone";

/** The phone's body around its screen, in layout points. */
const BEZEL = 14;
const CHIN = 52;

interface Props {
  phone: Phone;
  notes: Notes;
  frames: Frames;
}

export function PhonePage({ phone, notes, frames }: Props) {
  usePhoneChanges(phone);
  const { screen, darkMode } = phone.settings.now;
  const size = { width: screen.width + 2 * BEZEL, height: screen.height + BEZEL + CHIN };
  const scale = useScale(size);
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    phone.vibrate = () => shake(place.current);
  }, [phone]);

  useEffect(() => {
    watchFields(phone, document, (element) =>
      element === notes.element
        ? notes.targetFor(notes.element)
        : new DomTarget(element, phone.settings.now.host.bundleId),
    );
  }, [phone, notes]);

  return (
    <div className="desk">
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
            <MainApp phone={phone} frames={frames} />
            <StatusBar phone={phone} />
            <Keyboard phone={phone} frames={frames} />
            <PromptSheet phone={phone} />
          </div>
          <div className="chin" style={{ height: CHIN }}>
            <Control label="Back" onPress={() => phone.back()}>
              <BackIcon />
            </Control>
            <Control label="Home" onPress={() => phone.home()}>
              <HomeIcon />
            </Control>
          </div>
        </section>
      </div>
      <Drawer phone={phone} />
    </div>
  );
}

function MainApp({ phone, frames }: Omit<Props, "notes">) {
  const frame = useRef<HTMLIFrameElement>(null);
  useEffect(() => {
    if (frame.current) frames.elements.main = frame.current;
    frames.started.main.then(() => phone.mountMain());
  }, [phone, frames]);
  return (
    <iframe
      ref={frame}
      className="app main"
      data-shown={phone.front === "main"}
      src="./main.html"
      title="Talvoran"
      onLoad={({ currentTarget }) => {
        if (currentTarget.contentDocument) watchFields(phone, currentTarget.contentDocument);
      }}
    />
  );
}

function Keyboard({ phone, frames }: Omit<Props, "notes">) {
  const frame = useRef<HTMLIFrameElement>(null);
  useEffect(() => {
    if (frame.current) frames.elements.keyboard = frame.current;
    phone.onKeyboardHide = () => phone.emit("keyboard", "cancelTouches", {});
  }, [phone, frames]);
  return (
    <div
      className="keyboard"
      data-shown={phone.keyboardShown}
      style={{ height: KEYBOARD_HEIGHT }}
      // While it slides away, the click of the tap that hid it must not land in the app beneath.
      onMouseDown={(event) => event.preventDefault()}
    >
      <iframe
        ref={frame}
        src="./keyboard.html"
        title="Keyboard"
        onLoad={({ currentTarget }) => {
          // The field being written in keeps the focus, whatever is touched here.
          currentTarget.contentWindow?.addEventListener("mousedown", keepFocus, true);
        }}
      />
    </div>
  );
}

const keepFocus = (event: Event) => event.preventDefault();

function Control(props: { label: string; onPress: () => void; children: React.ReactNode }) {
  return (
    <button
      type="button"
      aria-label={props.label}
      onMouseDown={keepFocusOf}
      onClick={props.onPress}
    >
      {props.children}
    </button>
  );
}

const keepFocusOf = (event: React.MouseEvent) => event.preventDefault();

export function usePhoneChanges(phone: Phone): void {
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
function useScale({ width, height }: CSSProperties & { width: number; height: number }): number {
  const [scale, setScale] = useState(1);
  useLayoutEffect(() => {
    const resize = () =>
      setScale(Math.min(1, (innerHeight - 32) / height, Math.max(320, innerWidth - 24) / width));
    resize();
    window.addEventListener("resize", resize);
    return () => window.removeEventListener("resize", resize);
  }, [width, height]);
  return scale;
}
