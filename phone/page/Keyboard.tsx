import { KEYBOARD_HEIGHT } from "../contract";
import type { Phone } from "../core/Phone";
import { keepFocus } from "./keepFocus";
import { PlainKeyboard } from "./PlainKeyboard";

/** Both keyboards lie at the bottom of the screen, and at most one of them is up. */
export function Keyboard({ phone }: { phone: Phone }) {
  const { visibleKeyboard } = phone.keyboard;
  const style = { height: KEYBOARD_HEIGHT };
  return (
    // While one slides away, the click of the tap that hid it must not land in the app beneath.
    <div onMouseDown={keepFocus}>
      <div className="keyboard" data-shown={visibleKeyboard === "talvoran"} style={style}>
        <iframe
          name="keyboard"
          src="./keyboard.html"
          title="Keyboard"
          tabIndex={-1}
          onLoad={({ currentTarget }) => {
            // The field being written in keeps the focus, whatever is touched here.
            currentTarget.contentWindow?.addEventListener("mousedown", keepFocus, true);
          }}
        />
      </div>
      <div className="plain-keyboard" data-shown={visibleKeyboard === "plain"} style={style}>
        <PlainKeyboard field={phone.hostField} />
      </div>
    </div>
  );
}
