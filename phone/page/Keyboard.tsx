import { KEYBOARD_HEIGHT } from "../contract";
import type { Phone } from "../core/Phone";
import { keepFocus } from "./keepFocus";
import { PlainKeyboard } from "./PlainKeyboard";

/** Talvoran's keyboard and the plain keyboard. At most one of them is open. */
export function Keyboard({ phone }: { phone: Phone }) {
  const { visibleKeyboard } = phone.keyboard;
  const style = { height: KEYBOARD_HEIGHT };
  return (
    // This container still receives clicks while the keyboard slides out. Otherwise, the tap that
    // closes the keyboard would also click the app below.
    <div onMouseDown={keepFocus}>
      <div className="keyboard" data-shown={visibleKeyboard === "talvoran"} style={style}>
        <iframe
          name="keyboard"
          src="./keyboard.html"
          title="Keyboard"
          tabIndex={-1}
          onLoad={({ currentTarget }) => {
            // Touching the keyboard must not take the focus from the text field.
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
