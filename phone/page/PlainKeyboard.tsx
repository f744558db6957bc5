import { type ReactNode, useState } from "react";
import type { HostField } from "../core/HostField";
import { DeleteIcon, ReturnIcon, ShiftIcon } from "./icons";
import "./plain-keyboard.css";

const LETTER_ROWS = ["qwertyuiop", "asdfghjkl", "zxcvbnm"] as const;
const SYMBOL_ROWS = ["1234567890", "@#&-_+()/", "\"':;!?%"] as const;

/**
 * The phone's preinstalled keyboard. It opens when Talvoran's keyboard is disabled or not selected.
 */
export function PlainKeyboard({ field }: { field: HostField }) {
  const [isShifted, setShifted] = useState(false);
  const [showsSymbols, setShowsSymbols] = useState(false);
  const [topRow, middleRow, bottomRow] = showsSymbols ? SYMBOL_ROWS : LETTER_ROWS;
  const typeText = (text: string) => {
    field.insertText(text);
    setShifted(false);
  };
  const renderKeys = (row: string) =>
    [...(isShifted ? row.toUpperCase() : row)].map((character) => (
      <Key key={character} label={character} onPress={() => typeText(character)} />
    ));
  return (
    <>
      <div>{renderKeys(topRow)}</div>
      <div>{renderKeys(middleRow)}</div>
      <div>
        <Key label="Shift" size="wide" isOn={isShifted} onPress={() => setShifted(!isShifted)}>
          <ShiftIcon />
        </Key>
        {renderKeys(bottomRow)}
        <Key label="Delete" size="wide" onPress={() => field.deleteBackward(1)}>
          <DeleteIcon />
        </Key>
      </div>
      <div>
        <Key
          label={showsSymbols ? "abc" : "?123"}
          size="wide"
          onPress={() => setShowsSymbols(!showsSymbols)}
        />
        {renderKeys(",")}
        <Key label="Space" size="space" onPress={() => typeText(" ")}>
          {" "}
        </Key>
        {renderKeys(".")}
        <Key label="Return" size="wide" onPress={() => field.performReturn()}>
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
  onPress: () => void;
  children?: ReactNode;
}

function Key({ label, size, isOn, onPress, children = label }: KeyProps) {
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label={label}
      aria-pressed={isOn}
      data-size={size}
      onPointerDown={onPress}
    >
      {children}
    </button>
  );
}
