import { useId } from "react";
import { Defs, Path, Text, TextPath } from "react-native-svg";
import { type Curve, calculateTextOffset, curvePath, type Side } from "./curves";

interface Props {
  side: Side;
  /** The line on which the letters stand. */
  curve: Curve;
  /** From the middle's side of the drawing to the keyboard's edge. */
  room: number;
  fontSize: number;
  color: string;
  children: string;
}

export function CurvedText({ side, curve, room, fontSize, color, children }: Props) {
  const id = useId();
  const offset = Math.min(calculateTextOffset(), outermostOffset(children, fontSize, curve, room));
  return (
    <>
      <Defs>
        <Path id={id} d={curvePath(side, curve)} />
      </Defs>
      <Text fill={color} fontSize={fontSize} textAnchor="middle">
        <TextPath href={`#${id}`} startOffset={`${side === -1 ? 100 - offset : offset}%`}>
          {children}
        </TextPath>
      </Text>
    </>
  );
}

const MARGIN = 8;

/** On a narrow keyboard the text moves inwards, so that its end is not cut off. */
function outermostOffset(text: string, fontSize: number, curve: Curve, room: number): number {
  // Letters are about half as wide as the font is high, and here the curve is still flat.
  const halfText = (text.length * fontSize) / 4;
  const length = (Math.PI / 4) * (curve.width + curve.height);
  return (100 * (room - curve.x - halfText - MARGIN)) / length;
}
