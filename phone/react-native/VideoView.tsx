/** @jsxImportSource react */
import { type ReactNode, useEffect, useRef } from "react";
import { View } from "react-native-web";
import type { VideoViewProps } from "../../src/foundation/native/VideoView";
import type { SmallWindow } from "../core/MainApp";
import { DeviceEventEmitter } from "./system";

/** In the small window of its app it is all that shows. */
export function VideoView({
  source,
  paused,
  onPictureInPictureEnd,
  style,
}: VideoViewProps): ReactNode {
  const video = useRef<HTMLVideoElement>(null);
  const onEnd = useRef(onPictureInPictureEnd);
  onEnd.current = onPictureInPictureEnd;

  useEffect(() => {
    // A browser may refuse to play, or be told to pause before it has begun.
    if (paused) video.current?.pause();
    else video.current?.play().catch(() => {});
  }, [paused]);

  useEffect(() => {
    const show = (small: SmallWindow | null) => {
      const element = video.current;
      // Above everything else of the app, wherever the view lies in it.
      if (element && small) {
        element.popover = "manual";
        element.showPopover();
        for (const [name, length] of Object.entries(small)) {
          element.style.setProperty(name, `${length}px`);
        }
      } else if (element?.popover) {
        element.popover = null;
        Object.assign(element.style, FILLING);
        onEnd.current?.();
      }
    };
    const subscription = DeviceEventEmitter.addListener("smallWindowDidChange", show);
    return () => subscription.remove();
  }, []);

  return (
    <View style={style}>
      <video ref={video} src={source} muted loop playsInline style={FILLING} />
    </View>
  );
}

const FILLING = { width: "100%", height: "100%" };
