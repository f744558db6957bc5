import { type ReactNode, useState } from "react";
import { Image, Pressable, View } from "react-native";
import { VideoView, type VideoViewProps } from "../../../../foundation/native/VideoView";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { fitInside, type Size } from "./fitInside";
import { useGuideVideo } from "./useGuideVideo";

/** Of the phone in the frame's picture, and in its units. */
const SCREEN: Size = IS_IOS
  ? { width: 608, height: (608 * 216) / 169 }
  : { width: 595, height: 808 };

export interface GuidePhoneProps {
  imageSource: number;
  originalImageSize: Size;
  /** Plays on the screen of the phone in the picture. */
  videoSource?: string | number;
  videoProps?: Pick<VideoViewProps, "enterPictureInPictureOnLeave">;
  /** Each change starts the video anew. */
  videoKey?: number;
  imageContainerClassName?: string;
  /** Over the foot of the phone, as wide as its screen. */
  foot?: ReactNode;
}

/** On a phone the script has a number for each packaged file, which only React Native's own views know. */
const placeOf = (file: string | number) =>
  typeof file === "number" ? Image.resolveAssetSource(file).uri : file;

/** A picture of a phone that shows what to do. It takes all the room there is. */
export function GuidePhone(props: GuidePhoneProps) {
  const { imageSource, originalImageSize, videoSource, videoProps, videoKey = 0 } = props;
  const { enterPictureInPictureOnLeave = true } = videoProps ?? {};
  const [area, setArea] = useState<Size>({ width: 0, height: 0 });
  const picture = fitInside(originalImageSize, area);
  const scale = picture.width / originalImageSize.width;
  const screen = { width: SCREEN.width * scale, height: SCREEN.height * scale };
  const { isDrawn, playback, toggle } = useGuideVideo(
    videoSource !== undefined,
    enterPictureInPictureOnLeave,
    videoKey,
  );
  return (
    <View className="flex-1" onLayout={({ nativeEvent }) => setArea(nativeEvent.layout)}>
      <Pressable
        accessible={false}
        focusable={false}
        className={mergeClasses("absolute bottom-0 self-center", props.imageContainerClassName)}
        style={picture}
        onPress={toggle}
      >
        {videoSource !== undefined && (
          <View
            className="absolute bottom-0 self-center overflow-hidden bg-background-50"
            style={[screen, IS_IOS && { borderTopLeftRadius: 40, borderTopRightRadius: 40 }]}
          >
            <VideoView
              key={videoKey}
              source={placeOf(videoSource)}
              style={isDrawn ? screen : { width: 0, height: 0, opacity: 0 }}
              enterPictureInPictureOnLeave={enterPictureInPictureOnLeave}
              {...playback}
            />
          </View>
        )}
        <Image source={imageSource} style={picture} resizeMode="contain" />
        <View className="absolute bottom-0 self-center" style={{ width: screen.width }}>
          {props.foot}
        </View>
      </Pressable>
    </View>
  );
}
