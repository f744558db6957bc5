import { useId } from "react";
import { Defs, Path, Text, TextPath } from "react-native-svg";
import { type Curve, calculateTextOffset, createCurvePath, type KeyboardHalf } from "./curves";
import { shapeArabicText } from "./shapeArabicText";

interface Props {
  side: KeyboardHalf;
  /** Curve that serves as the text's baseline. */
  curve: Curve;
  /** Distance from the inner edge of the SVG to the keyboard's edge. */
  availableWidth: number;
  fontSize: number;
  /** Width of the text at `fontSize`, or 0 until it has been measured. */
  textWidth: number;
  color: string;
  children: string;
}

const EDGE_MARGIN = 8;

export function CurvedText({
  side,
  curve,
  availableWidth,
  fontSize,
  textWidth,
  color,
  children,
}: Props) {
  const id = useId();
  const maxTextWidth = availableWidth - curve.x - EDGE_MARGIN;
  if (!textWidth) return null;
  // Shrink the text if the translation is too long for the curve.
  const scale = Math.min(1, maxTextWidth / textWidth);
  const centerPercent = getTextCenterPercent(textWidth * scale, curve, maxTextWidth);
  return (
    <>
      <Defs>
        <Path id={id} d={createCurvePath(side, curve)} />
      </Defs>
      <Text fill={color} fontSize={fontSize * scale} textAnchor="middle">
        <TextPath
          href={`#${id}`}
          startOffset={`${side === -1 ? 100 - centerPercent : centerPercent}%`}
        >
          {shapeArabicText(children)}
        </TextPath>
      </Text>
    </>
  );
}

/**
 * Returns the position of the text's centre, as a percentage of the curve's length. On a narrow
 * keyboard, the text moves towards the middle, so that its end isn't cut off.
 */
function getTextCenterPercent(textWidth: number, curve: Curve, maxTextWidth: number): number {
  // The curve is almost flat here, so horizontal distances are a good approximation of distances
  // along it.
  const curveLength = (Math.PI / 4) * (curve.width + curve.height);
  const [minCenter, maxCenter] = [textWidth / 2, maxTextWidth - textWidth / 2];
  const preferredCenter = (calculateTextOffset() / 100) * curveLength;
  return (100 * Math.max(minCenter, Math.min(preferredCenter, maxCenter))) / curveLength;
}
