import { useEffect, useState } from "react";
import type { TextRange } from "../core/HostField";
import type { Notes } from "./Notes";

export function NotesApp({ notes, isVisible }: { notes: Notes; isVisible: boolean }) {
  const [text, setText] = useState(notes.savedText);
  const [composingRange, setComposingRange] = useState<TextRange | null>(null);
  useEffect(() => {
    notes.onComposingChange = setComposingRange;
  }, [notes]);
  return (
    <div className="app notes" data-shown={isVisible} inert={!isVisible}>
      <h1>Notes</h1>
      {/* A label: the text ends above the keyboard, but a tap below it counts too. */}
      <label className="sheet">
        {composingRange && (
          // A text field cannot underline a part of its text: this copy beneath it does.
          <div className="composing" aria-hidden="true">
            {text.slice(0, composingRange.start)}
            <u>{text.slice(composingRange.start, composingRange.end)}</u>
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
            notes.saveText(currentTarget.value);
          }}
        />
      </label>
    </div>
  );
}
