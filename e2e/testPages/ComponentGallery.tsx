/// <reference types="nativewind/types" />
import { type ReactNode, useState } from "react";
import { ScrollView, View } from "react-native";
import { Button } from "../../src/ui/controls/button/Button";
import { ButtonGroup } from "../../src/ui/controls/button/ButtonGroup";
import { ButtonIcon } from "../../src/ui/controls/button/ButtonIcon";
import { ButtonSpinner } from "../../src/ui/controls/button/ButtonSpinner";
import { ButtonText } from "../../src/ui/controls/button/ButtonText";
import { CustomSpinner } from "../../src/ui/controls/CustomSpinner";
import { CustomSwitch } from "../../src/ui/controls/CustomSwitch";
import { Fab } from "../../src/ui/controls/fab/Fab";
import { FabIcon } from "../../src/ui/controls/fab/FabIcon";
import { FabLabel } from "../../src/ui/controls/fab/FabLabel";
import { SectionCard } from "../../src/ui/controls/section/SectionCard";
import { Text } from "../../src/ui/controls/Text";
import { AppIconSet } from "../../src/ui/icons/AppIconSet";
import { PageContainer } from "../../src/ui/page/PageContainer";
import { PageContent } from "../../src/ui/page/PageContent";
import { PageHeader } from "../../src/ui/page/PageHeader";
import { PageHeaderBackButton } from "../../src/ui/page/PageHeaderBackButton";
import { PageHeaderLogoTitle } from "../../src/ui/page/PageHeaderLogoTitle";
import { PageHeaderTitle } from "../../src/ui/page/PageHeaderTitle";
import { EDGE_CASE_TEXTS } from "./edgeCaseTexts";

const BUTTON_VARIANTS = ["solid", "outline", "link"] as const;
const BUTTON_ACTIONS = ["primary", "secondary", "positive", "negative", "default"] as const;
const BUTTON_SIZES = ["xs", "sm", "md", "lg", "xl"] as const;
const { AddIcon, ArrowIcon, CheckIcon, ChevronRightIcon, DeleteOutlineIcon, SettingsIcon } =
  AppIconSet;

/**
 * Shows the main app's icons, and its controls in many variants, so that a designer can check them.
 */
export function ComponentGallery() {
  return (
    <PageContainer className="bg-background-main">
      <PageHeader
        leftNode={<PageHeaderBackButton />}
        mainNode={<PageHeaderTitle>Component gallery</PageHeaderTitle>}
        rightNode={<CheckIcon size={24} className="text-typography-primary" />}
      />
      <PageContent as={ScrollView}>
        <ButtonExamples />
        <SwitchExamples />
        <FloatingButtonExamples />
        <CardExamples />
        <HeaderExamples />
        <IconExamples />
      </PageContent>
    </PageContainer>
  );
}

function GallerySection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={{ gap: 8, paddingVertical: 12 }}>
      <Text className="font-semibold text-md text-typography-primary">{title}</Text>
      {children}
    </View>
  );
}

function GalleryRow({ children }: { children: ReactNode }) {
  return (
    <View style={{ flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 8 }}>
      {children}
    </View>
  );
}

function ButtonExamples() {
  return (
    <>
      {BUTTON_VARIANTS.map((variant) => (
        <GallerySection key={variant} title={`Buttons, ${variant}`}>
          <GalleryRow>
            {BUTTON_ACTIONS.map((action) => (
              <Button key={action} variant={variant} action={action} size="sm">
                <ButtonIcon as={AddIcon} />
                <ButtonText>{action}</ButtonText>
              </Button>
            ))}
          </GalleryRow>
        </GallerySection>
      ))}
      <GallerySection title="Sizes, disabled, busy">
        <GalleryRow>
          {BUTTON_SIZES.map((size) => (
            <Button key={size} size={size} className="rounded-full">
              <ButtonIcon as={CheckIcon} />
              <ButtonText>{size}</ButtonText>
            </Button>
          ))}
          <Button disabled>
            <ButtonText>Off</ButtonText>
          </Button>
          <Button className="rounded-full">
            <ButtonSpinner />
            <ButtonText>Busy</ButtonText>
          </Button>
          <CustomSpinner size={24} />
        </GalleryRow>
      </GallerySection>
      <GallerySection title="Edge-case texts">
        <ButtonGroup space="sm">
          {EDGE_CASE_TEXTS.map((text) => (
            <Button key={text} testID="button">
              <ButtonIcon as={SettingsIcon} />
              <ButtonText>{text}</ButtonText>
            </Button>
          ))}
        </ButtonGroup>
      </GallerySection>
    </>
  );
}

function SwitchExamples() {
  const [isOn, setIsOn] = useState(true);
  return (
    <GallerySection title="Switches">
      <GalleryRow>
        <CustomSwitch testID="switch" value={isOn} onValueChange={setIsOn} />
        <CustomSwitch value={!isOn} onValueChange={(value) => setIsOn(!value)} />
        <CustomSwitch value disabled />
        <CustomSwitch value showThumbIcon={false} />
        <CustomSwitch value width={50} height={28} padding={2} />
        <CustomSwitch width={50} height={28} padding={2} />
      </GalleryRow>
    </GallerySection>
  );
}

function FloatingButtonExamples() {
  return (
    <GallerySection title="Floating buttons">
      <View style={{ height: 160 }}>
        <Fab>
          <FabIcon as={AddIcon} size="xl" />
        </Fab>
        <Fab placement="top left" size="sm">
          <FabIcon as={AddIcon} />
          <FabLabel>Add a word</FabLabel>
        </Fab>
        <Fab placement="top right" size="lg" disabled>
          <FabIcon as={AddIcon} />
        </Fab>
        <Fab placement="bottom left">
          <FabLabel bold>Add</FabLabel>
        </Fab>
      </View>
    </GallerySection>
  );
}

function CardExamples() {
  const doNothing = () => {};
  return (
    <GallerySection title="Cards">
      <SectionCard
        icon={SettingsIcon}
        title="With a header"
        items={[
          { title: "A page", icon: SettingsIcon, chevron: ChevronRightIcon, onPress: doNothing },
          { title: "A web page", extra: "English", chevron: ArrowIcon, onPress: doNothing },
          { title: "A switch", description: "Feel each key", extra: <CustomSwitch value /> },
          {
            title: "Email",
            extra: "somebody.with.a.very.long.name@a-very-long-domain.example.com",
            chevron: ChevronRightIcon,
            onPress: doNothing,
          },
          {
            title: "Delete",
            titleClassName: "text-error-main",
            icon: DeleteOutlineIcon,
            onPress: doNothing,
          },
        ]}
      />
      <SectionCard
        items={EDGE_CASE_TEXTS.map((text) => ({
          title: text,
          description: text,
          extra: text,
          chevron: ChevronRightIcon,
          onPress: doNothing,
        }))}
      />
    </GallerySection>
  );
}

function HeaderExamples() {
  return (
    <GallerySection title="Headers">
      <PageHeader leftNode={<PageHeaderLogoTitle />} />
      {EDGE_CASE_TEXTS.map((text) => (
        <PageHeader
          key={text}
          leftNode={<PageHeaderBackButton />}
          mainNode={<PageHeaderTitle>{text}</PageHeaderTitle>}
          rightNode={<SettingsIcon size={24} className="text-typography-primary" />}
        />
      ))}
    </GallerySection>
  );
}

function IconExamples() {
  return (
    <GallerySection title="Icons at 12, 18 and 24">
      {Object.entries(AppIconSet).map(([name, Icon]) => (
        <View key={name} style={{ flexDirection: "row", alignItems: "center", gap: 12 }}>
          {[12, 18, 24].map((size) => (
            <Icon key={size} size={size} className="text-typography-primary" />
          ))}
          <Text className="text-typography-secondary text-xs">{name.replace(/Icon$/, "")}</Text>
        </View>
      ))}
    </GallerySection>
  );
}
