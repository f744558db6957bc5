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
import { DomTextField, watchTextFields } from "./DomTextField";
import { HomeScreen } from "./HomeScreen";
import { InAppBrowser } from "./InAppBrowser";
import { BackIcon, HomeIcon, SettingsIcon } from "./icons";
import { Keyboard } from "./Keyboard";
import { keepFocus } from "./keepFocus";
import { MainAppFrame } from "./MainAppFrame";
import type { Notes } from "./Notes";
import { NotesApp } from "./NotesApp";
import { PromptSheet } from "./PromptSheet";
import { SettingsDrawer } from "./SettingsDrawer";
import { ShareSheet } from "./ShareSheet";
import { StatusBar } from "./StatusBar";
import { SystemSettings } from "./SystemSettings";

/** The width of the phone's frame around the screen, in layout points. */
const BEZEL_WIDTH = 14;
const BOTTOM_BEZEL_HEIGHT = 52;
/** The minimum space around the phone. */
const PHONE_MARGIN = 12;

export function PhonePage({ phone, notes }: { phone: Phone; notes: Notes }) {
  useRenderOnPhoneChange(phone);
  const { screen, darkMode } = phone.settings.current;
  const phoneSize = {
    width: screen.width + 2 * BEZEL_WIDTH,
    height: screen.height + BEZEL_WIDTH + BOTTOM_BEZEL_HEIGHT,
  };
  const phoneScale = usePhoneScale(phoneSize.width, phoneSize.height);
  const phoneContainerRef = useRef<HTMLDivElement>(null);
  const [isDrawerOpen, setDrawerOpen] = useState(false);
  const { errorMessage } = phone.microphone;
  useEffect(() => {
    // Open the drawer, because it explains the error and offers sentences to play instead.
    if (errorMessage) setDrawerOpen(true);
  }, [errorMessage]);

  useEffect(() => {
    phone.vibrate = () => animateVibration(phoneContainerRef.current);
    watchTextFields(phone, document, (element) =>
      element === notes.element
        ? notes.getTextField(notes.element)
        : new DomTextField(element, phone.settings.current.host.bundleId),
    );
  }, [phone, notes]);

  return (
    <div className="desk" onMouseDown={keepFocusOnOutsideClick}>
      <div
        ref={phoneContainerRef}
        className="place"
        style={{ width: phoneSize.width * phoneScale, height: phoneSize.height * phoneScale }}
      >
        <section
          className="phone"
          aria-label="Phone"
          data-front={phone.foregroundApp}
          data-dark={darkMode}
          style={{ ...phoneSize, padding: BEZEL_WIDTH, transform: `scale(${phoneScale})` }}
        >
          <div className="screen" style={{ width: screen.width, height: screen.height }}>
            <HomeScreen phone={phone} />
            <NotesApp notes={notes} isVisible={phone.foregroundApp === "notes"} />
            <SystemSettings phone={phone} />
            <MainAppFrame phone={phone} />
            <InAppBrowser phone={phone} />
            <StatusBar phone={phone} />
            <Keyboard phone={phone} />
            <ShareSheet phone={phone} />
            <PromptSheet phone={phone} />
          </div>
          <div className="chin" style={{ height: BOTTOM_BEZEL_HEIGHT }}>
            <NavigationButton label="Back" onPress={() => phone.goBack()}>
              <BackIcon />
            </NavigationButton>
            <NavigationButton label="Home" onPress={() => phone.goHome()}>
              <HomeIcon />
            </NavigationButton>
            <NavigationButton label="Settings" onPress={() => setDrawerOpen(!isDrawerOpen)}>
              <SettingsIcon />
            </NavigationButton>
          </div>
        </section>
      </div>
      <SettingsDrawer phone={phone} isOpen={isDrawerOpen} onClose={() => setDrawerOpen(false)} />
    </div>
  );
}

/**
 * Keeps the focus in the text field when the user clicks outside the phone's screen, for example to
 * activate the browser window.
 */
function keepFocusOnOutsideClick(event: MouseEvent): void {
  if (!(event.target as Element).closest(".screen, .drawer select")) event.preventDefault();
}

function NavigationButton(props: { label: string; onPress: () => void; children: ReactNode }) {
  return (
    <button type="button" aria-label={props.label} onMouseDown={keepFocus} onClick={props.onPress}>
      {props.children}
    </button>
  );
}

function useRenderOnPhoneChange(phone: Phone): void {
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  useLayoutEffect(() => phone.subscribe(rerender), [phone]);
}

/** Moves the element slightly, to visualize a vibration of the phone. */
function animateVibration(element: HTMLElement | null): void {
  if (matchMedia("(prefers-reduced-motion: reduce)").matches) return;
  // Wait for the next frame, so that the vibration doesn't delay the display of the typed letter.
  requestAnimationFrame(() =>
    element?.animate({ translate: ["0", "0 0.8px", "0 -0.5px", "0"] }, { duration: 60 }),
  );
}

/** Returns the scale at which the phone fits into the browser window, at most 1. */
function usePhoneScale(width: number, height: number): number {
  const [scale, setScale] = useState(1);
  useLayoutEffect(() => {
    const updateScale = () => {
      // Don't use `window.innerWidth`, because it grows with the page's content in mobile browsers.
      const { clientWidth, clientHeight } = document.documentElement;
      setScale(
        Math.min(
          1,
          (clientHeight - 2 * PHONE_MARGIN) / height,
          (clientWidth - 2 * PHONE_MARGIN) / width,
        ),
      );
    };
    updateScale();
    window.addEventListener("resize", updateScale);
    return () => window.removeEventListener("resize", updateScale);
  }, [width, height]);
  return scale;
}
