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
import { ODD_TEXTS } from "./oddTexts";

const VARIANTS = ["solid", "outline", "link"] as const;
const ACTIONS = ["primary", "secondary", "positive", "negative", "default"] as const;
const SIZES = ["xs", "sm", "md", "lg", "xl"] as const;
const { AddIcon, ArrowIcon, CheckIcon, ChevronRightIcon, DeleteOutlineIcon, SettingsIcon } =
  AppIconSet;

/** Every control in each of its looks, to be signed by whoever cares for the product's look. */
export function ContactSheet() {
  return (
    <PageContainer className="bg-background-main">
      <PageHeader
        leftNode={<PageHeaderBackButton />}
        mainNode={<PageHeaderTitle>Contact sheet</PageHeaderTitle>}
        rightNode={<CheckIcon size={24} className="text-typography-primary" />}
      />
      <PageContent as={ScrollView}>
        <Buttons />
        <Switches />
        <FloatingButtons />
        <Cards />
        <Headers />
        <Icons />
      </PageContent>
    </PageContainer>
  );
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={{ gap: 8, paddingVertical: 12 }}>
      <Text className="font-semibold text-md text-typography-primary">{title}</Text>
      {children}
    </View>
  );
}

function Row({ children }: { children: ReactNode }) {
  return (
    <View style={{ flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 8 }}>
      {children}
    </View>
  );
}

function Buttons() {
  return (
    <>
      {VARIANTS.map((variant) => (
        <Section key={variant} title={`Buttons, ${variant}`}>
          <Row>
            {ACTIONS.map((action) => (
              <Button key={action} variant={variant} action={action} size="sm">
                <ButtonIcon as={AddIcon} />
                <ButtonText>{action}</ButtonText>
              </Button>
            ))}
          </Row>
        </Section>
      ))}
      <Section title="Sizes, disabled, busy">
        <Row>
          {SIZES.map((size) => (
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
        </Row>
      </Section>
      <Section title="Odd texts">
        <ButtonGroup space="sm">
          {ODD_TEXTS.map((text) => (
            <Button key={text} testID="button">
              <ButtonIcon as={SettingsIcon} />
              <ButtonText>{text}</ButtonText>
            </Button>
          ))}
        </ButtonGroup>
      </Section>
    </>
  );
}

function Switches() {
  const [isOn, setOn] = useState(true);
  return (
    <Section title="Switches">
      <Row>
        <CustomSwitch testID="switch" value={isOn} onValueChange={setOn} />
        <CustomSwitch value={!isOn} onValueChange={(value) => setOn(!value)} />
        <CustomSwitch value disabled />
        <CustomSwitch value showThumbIcon={false} />
        <CustomSwitch value width={50} height={28} padding={2} />
        <CustomSwitch width={50} height={28} padding={2} />
      </Row>
    </Section>
  );
}

function FloatingButtons() {
  return (
    <Section title="Floating buttons">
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
    </Section>
  );
}

function Cards() {
  const press = () => {};
  return (
    <Section title="Cards">
      <SectionCard
        icon={SettingsIcon}
        title="With a header"
        items={[
          { title: "A page", icon: SettingsIcon, chevron: ChevronRightIcon, onPress: press },
          { title: "A web page", extra: "English", chevron: ArrowIcon, onPress: press },
          { title: "A switch", description: "Feel each key", extra: <CustomSwitch value /> },
          {
            title: "Email",
            extra: "somebody.with.a.very.long.name@a-very-long-domain.example.com",
            chevron: ChevronRightIcon,
            onPress: press,
          },
          {
            title: "Delete",
            titleClassName: "text-error-main",
            icon: DeleteOutlineIcon,
            onPress: press,
          },
        ]}
      />
      <SectionCard
        items={ODD_TEXTS.map((text) => ({
          title: text,
          description: text,
          extra: text,
          chevron: ChevronRightIcon,
          onPress: press,
        }))}
      />
    </Section>
  );
}

function Headers() {
  return (
    <Section title="Headers">
      <PageHeader leftNode={<PageHeaderLogoTitle />} />
      {ODD_TEXTS.map((text) => (
        <PageHeader
          key={text}
          leftNode={<PageHeaderBackButton />}
          mainNode={<PageHeaderTitle>{text}</PageHeaderTitle>}
          rightNode={<SettingsIcon size={24} className="text-typography-primary" />}
        />
      ))}
    </Section>
  );
}

function Icons() {
  return (
    <Section title="Icons at 12, 18 and 24">
      {Object.entries(AppIconSet).map(([name, Icon]) => (
        <View key={name} style={{ flexDirection: "row", alignItems: "center", gap: 12 }}>
          {[12, 18, 24].map((size) => (
            <Icon key={size} size={size} className="text-typography-primary" />
          ))}
          <Text className="text-typography-secondary text-xs">{name.replace(/Icon$/, "")}</Text>
        </View>
      ))}
    </Section>
  );
}
