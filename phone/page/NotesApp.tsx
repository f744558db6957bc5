import { useEffect, useState } from "react";
import type { Range } from "../core/HostField";
import type { Notes } from "./Notes";

export function NotesApp({ notes, shown }: { notes: Notes; shown: boolean }) {
  const [text, setText] = useState(notes.savedText);
  const [composing, setComposing] = useState<Range | null>(null);
  useEffect(() => {
    notes.onComposing = setComposing;
  }, [notes]);
  return (
    <div className="app notes" data-shown={shown} inert={!shown}>
      <h1>Notes</h1>
      {/* A label: the text ends above the keyboard, but a tap below it counts too. */}
      <label className="sheet">
        {composing && (
          // A text field cannot underline a part of its text: this copy beneath it does.
          <div className="composing" aria-hidden="true">
            {text.slice(0, composing.start)}
            <u>{text.slice(composing.start, composing.end)}</u>
          </div>
        )}
        <textarea
          aria-label="Note"
          placeholder="Tap here to write, or to speak."
          spellCheck={false}
          // A tablet's own keyboard must stay down.
          inputMode="none"
          defaultValue={text}
          onInput={({ currentTarget }) => {
            setText(currentTarget.value);
            notes.save(currentTarget.value);
          }}
        />
      </label>
    </div>
  );
}
