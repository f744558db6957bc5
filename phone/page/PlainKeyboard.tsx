import { type ReactNode, useState } from "react";
import type { HostField } from "../core/HostField";
import { DeleteIcon, ReturnIcon, ShiftIcon } from "./icons";
import "./plain-keyboard.css";

const LETTERS = ["qwertyuiop", "asdfghjkl", "zxcvbnm"] as const;
const SIGNS = ["1234567890", "@#&-_+()/", "\"':;!?%"] as const;

/** What every phone comes with: it writes while Talvoran's keyboard is not chosen. */
export function PlainKeyboard({ field }: { field: HostField }) {
  const [isShifted, setShifted] = useState(false);
  const [hasSigns, setSigns] = useState(false);
  const [first, second, third] = hasSigns ? SIGNS : LETTERS;
  const type = (text: string) => {
    field.insertText(text);
    setShifted(false);
  };
  const characters = (row: string) =>
    [...(isShifted ? row.toUpperCase() : row)].map((character) => (
      <Key key={character} label={character} press={() => type(character)} />
    ));
  return (
    <>
      <div>{characters(first)}</div>
      <div>{characters(second)}</div>
      <div>
        <Key label="Shift" size="wide" isOn={isShifted} press={() => setShifted(!isShifted)}>
          <ShiftIcon />
        </Key>
        {characters(third)}
        <Key label="Delete" size="wide" press={() => field.deleteBackward(1)}>
          <DeleteIcon />
        </Key>
      </div>
      <div>
        <Key label={hasSigns ? "abc" : "?123"} size="wide" press={() => setSigns(!hasSigns)} />
        {characters(",")}
        <Key label="Space" size="space" press={() => type(" ")}>
          {" "}
        </Key>
        {characters(".")}
        <Key label="Return" size="wide" press={() => field.performReturn()}>
          <ReturnIcon />
        </Key>
      </div>
    </>
  );
}

interface KeyProps {
  label: string;
  size?: "wide" | "space";
  isOn?: boolean;
  press: () => void;
  children?: ReactNode;
}

function Key({ label, size, isOn, press, children = label }: KeyProps) {
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label={label}
      aria-pressed={isOn}
      data-size={size}
      onPointerDown={press}
    >
      {children}
    </button>
  );
}
