/** @jsxImportSource react */
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { Text as WebText } from "react-native-web";

interface Props {
  adjustsFontSizeToFit?: boolean;
  children?: ReactNode;
}

/** Can shrink until it is whole, which react-native-web does not know. */
export function Text({ adjustsFontSizeToFit, ...props }: Props): ReactNode {
  return adjustsFontSizeToFit ? <FittingText {...props} /> : <WebText {...props} />;
}

const STEP = 0.04;
const SMALLEST = 0.4;

function FittingText(props: Props): ReactNode {
  const ref = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const shrink = () => {
      let zoom = 1;
      do {
        element.style.setProperty("zoom", String(zoom));
        zoom -= STEP;
      } while (zoom > SMALLEST && isCut(element));
    };
    shrink();
    const observer = new ResizeObserver(shrink);
    observer.observe(element);
    return () => observer.disconnect();
  });
  return <WebText {...props} ref={ref} />;
}

const isCut = (element: HTMLElement): boolean =>
  element.scrollWidth > element.clientWidth || element.scrollHeight > element.clientHeight + 1;
