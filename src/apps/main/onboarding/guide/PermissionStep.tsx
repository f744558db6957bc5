import { type ReactNode, useState } from "react";
import { ScrollView, View } from "react-native";
import androidFrame from "../../../../assets/images/android_frame.png";
import iphoneFrame from "../../../../assets/images/iphone_frame.png";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { usePreventBack } from "../../shell/navigation/usePreventBack";
import { HavingTroubleButton } from "./HavingTroubleButton";
import { HelpList, type HelpStep } from "./HelpList";
import { useOnboardingContext } from "./OnboardingProvider";
import { type CtaButtonProps, PermissionStepCtaButton } from "./PermissionStepCtaButton";
import { PermissionStepTitle } from "./PermissionStepTitle";
import { PhoneMockup, type PhoneMockupProps } from "./PhoneMockup";

const PHONE_FRAME = IS_IOS
  ? { imageSource: iphoneFrame, originalImageSize: { width: 658, height: 800 } }
  : { imageSource: androidFrame, originalImageSize: { width: 728, height: 826 } };

export interface PermissionStepProps
  extends Partial<Omit<PhoneMockupProps, "footer">>,
    CtaButtonProps {
  title?: ReactNode;
  description?: ReactNode;
  /** Written instructions for the steps in the video. */
  helpList?: HelpStep[];
  children?: ReactNode;
}

/**
 * Onboarding step with a title, a button, and an image or video of a phone that shows what to do.
 */
export function PermissionStep(props: PermissionStepProps) {
  const {
    title,
    description,
    helpList,
    children,
    imageSource = PHONE_FRAME.imageSource,
    originalImageSize = PHONE_FRAME.originalImageSize,
    videoSource,
    videoProps,
    videoKey,
    imageContainerClassName,
    ...ctaButtonProps
  } = props;
  const { phoneContainerClass } = useOnboardingContext();
  const [isHelpRequested, setHelpRequested] = useState(false);
  const isHelpVisible = isHelpRequested && helpList !== undefined;
  usePreventBack(() => {
    setHelpRequested(false);
    return isHelpVisible;
  });
  return (
    <View className="flex-1">
      {isHelpVisible && (
        <PageHeader
          className="bg-transparent"
          leftNode={<PageHeaderBackButton onPress={() => setHelpRequested(false)} />}
        />
      )}
      <PermissionStepTitle title={title} description={description} />
      <View className={mergeClasses("mx-6 flex-1", phoneContainerClass)}>
        {isHelpVisible ? (
          <ScrollView bounces={false}>
            <HelpList data={helpList} />
          </ScrollView>
        ) : (
          <PhoneMockup
            imageSource={imageSource}
            originalImageSize={originalImageSize}
            videoSource={videoSource}
            videoProps={videoProps}
            videoKey={videoKey}
            imageContainerClassName={imageContainerClassName}
            footer={helpList && <HavingTroubleButton onPress={() => setHelpRequested(true)} />}
          />
        )}
        {children}
      </View>
      <PermissionStepCtaButton {...ctaButtonProps} />
    </View>
  );
}
