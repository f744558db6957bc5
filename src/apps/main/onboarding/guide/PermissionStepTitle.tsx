import type { ReactNode } from "react";
import { View } from "react-native";
import { TextOrView } from "../../../../ui/controls/TextOrView";
import { PageTitle } from "../../../../ui/page/PageTitle";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { useOnboardingContext } from "./OnboardingProvider";

interface Props {
  /** A string is displayed as a heading. An element is rendered unchanged. */
  title?: ReactNode;
  description?: ReactNode;
}

export function PermissionStepTitle({ title, description }: Props) {
  const classNames = useOnboardingContext();
  return (
    <View className={mergeClasses("gap-4 p-6", classNames.headerContainerClass)}>
      {typeof title === "string" ? (
        <PageTitle
          className={mergeClasses(
            "font-bold text-2xl text-typography-primary leading-2xl",
            classNames.titleTextClass,
          )}
        >
          {title}
        </PageTitle>
      ) : (
        title
      )}
      <TextOrView
        className={mergeClasses(
          "text-md text-typography-secondary leading-xl",
          classNames.descriptionTextClass,
        )}
      >
        {description}
      </TextOrView>
    </View>
  );
}
