import { type ReactNode, useState } from "react";
import { Image, Pressable, View } from "react-native";
import { VideoView, type VideoViewProps } from "../../../../foundation/native/VideoView";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { type Size, scaleToFit } from "./scaleToFit";
import { useGuideVideo } from "./useGuideVideo";

/**
 * Size of the phone's screen within the image of the phone, in the same units as
 * `originalImageSize`.
 */
const FRAME_SCREEN_SIZE: Size = IS_IOS
  ? { width: 608, height: (608 * 216) / 169 }
  : { width: 595, height: 808 };

export interface PhoneMockupProps {
  imageSource: number;
  originalImageSize: Size;
  /** Video that plays on the screen of the phone in the image. */
  videoSource?: string | number;
  videoProps?: Pick<VideoViewProps, "enterPictureInPictureOnLeave">;
  /** Changing this value restarts the video. */
  videoKey?: number;
  imageContainerClassName?: string;
  /** Rendered on top of the phone's bottom edge, at the width of the phone's screen. */
  footer?: ReactNode;
}

/**
 * Returns the URI of a bundled video. On Android and iOS, importing a bundled file returns a
 * number, and `VideoView` doesn't accept numbers.
 */
const resolveVideoUri = (source: string | number) =>
  typeof source === "number" ? Image.resolveAssetSource(source).uri : source;

/**
 * Image of a phone that shows the user what to do, with an optional video on its screen. Scales to
 * fit the available space.
 */
export function PhoneMockup(props: PhoneMockupProps) {
  const { imageSource, originalImageSize, videoSource, videoProps, videoKey = 0 } = props;
  const { enterPictureInPictureOnLeave = true } = videoProps ?? {};
  const [availableSize, setAvailableSize] = useState<Size>({ width: 0, height: 0 });
  const mockupSize = scaleToFit(originalImageSize, availableSize);
  const scale = mockupSize.width / originalImageSize.width;
  const screenSize = {
    width: FRAME_SCREEN_SIZE.width * scale,
    height: FRAME_SCREEN_SIZE.height * scale,
  };
  const { isVisible, playbackProps, togglePlayback } = useGuideVideo(
    videoSource !== undefined,
    enterPictureInPictureOnLeave,
    videoKey,
  );
  return (
    <View className="flex-1" onLayout={({ nativeEvent }) => setAvailableSize(nativeEvent.layout)}>
      <Pressable
        accessible={false}
        focusable={false}
        className={mergeClasses("absolute bottom-0 self-center", props.imageContainerClassName)}
        style={mockupSize}
        onPress={togglePlayback}
      >
        {videoSource !== undefined && (
          <View
            className="absolute bottom-0 self-center overflow-hidden bg-background-50"
            style={[screenSize, IS_IOS && { borderTopLeftRadius: 40, borderTopRightRadius: 40 }]}
          >
            <VideoView
              key={videoKey}
              source={resolveVideoUri(videoSource)}
              style={isVisible ? screenSize : { width: 0, height: 0, opacity: 0 }}
              enterPictureInPictureOnLeave={enterPictureInPictureOnLeave}
              {...playbackProps}
            />
          </View>
        )}
        <Image source={imageSource} style={mockupSize} resizeMode="contain" />
        <View className="absolute bottom-0 self-center" style={{ width: screenSize.width }}>
          {props.footer}
        </View>
      </Pressable>
    </View>
  );
}
