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
      {/* A tap on this label focuses the text field, which ends above the keyboard. */}
      <label className="sheet">
        {composingRange && (
          // Browsers can't underline part of a text field, so this copy behind the field displays
          // the underline.
          <div className="composing" aria-hidden="true">
            {text.slice(0, composingRange.start)}
            <u>{text.slice(composingRange.start, composingRange.end)}</u>
          </div>
        )}
        <textarea
          aria-label="Note"
          placeholder="Tap here to type or dictate."
          spellCheck={false}
          // Prevents tablets from opening their own keyboard.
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
