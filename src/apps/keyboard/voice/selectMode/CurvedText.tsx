import { useId } from "react";
import { Defs, Path, Text, TextPath } from "react-native-svg";
import { type Curve, calculateTextOffset, curvePath, type Side } from "./curves";
import { joinLetters } from "./joinLetters";

interface Props {
  side: Side;
  /** The line on which the letters stand. */
  curve: Curve;
  /** From the middle's side of the drawing to the keyboard's edge. */
  room: number;
  fontSize: number;
  /** In that size; 0 while nobody knows it yet. */
  textWidth: number;
  color: string;
  children: string;
}

const MARGIN = 8;

export function CurvedText({ side, curve, room, fontSize, textWidth, color, children }: Props) {
  const id = useId();
  const space = room - curve.x - MARGIN;
  if (!textWidth) return null;
  // Some languages need more room than the one that the layout was drawn in.
  const scale = Math.min(1, space / textWidth);
  const offset = middleOf(textWidth * scale, curve, space);
  return (
    <>
      <Defs>
        <Path id={id} d={curvePath(side, curve)} />
      </Defs>
      <Text fill={color} fontSize={fontSize * scale} textAnchor="middle">
        <TextPath href={`#${id}`} startOffset={`${side === -1 ? 100 - offset : offset}%`}>
          {joinLetters(children)}
        </TextPath>
      </Text>
    </>
  );
}

/** In per cent of the curve. On a narrow keyboard the text moves inwards, so that its end is not cut off. */
function middleOf(textWidth: number, curve: Curve, space: number): number {
  // Here the curve is still flat.
  const length = (Math.PI / 4) * (curve.width + curve.height);
  const [innermost, outermost] = [textWidth / 2, space - textWidth / 2];
  const wanted = (calculateTextOffset() / 100) * length;
  return (100 * Math.max(innermost, Math.min(wanted, outermost))) / length;
}
