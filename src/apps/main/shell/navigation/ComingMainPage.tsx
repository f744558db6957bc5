import { useNavigation } from "@react-navigation/native";
import { ScrollView } from "react-native";
import { SectionCard } from "../../../../ui/controls/section/SectionCard";
import { TextInput } from "../../../../ui/controls/TextInput";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageContent } from "../../../../ui/page/PageContent";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderLogoTitle } from "../../../../ui/page/PageHeaderLogoTitle";

const PAGES = [
  "KeyboardSettings",
  "Settings",
  "InterfaceLanguage",
  "TranslationLanguage",
  "OutputLanguage",
  "AccountSettings",
  "About",
] as const;

/** Until the tabs come: a field to try the keyboard in, and the ways to the other pages. */
export function ComingMainPage() {
  const navigation = useNavigation();
  return (
    <PageContainer className="bg-background-main">
      <PageHeader leftNode={<PageHeaderLogoTitle />} />
      <PageContent as={ScrollView} keyboardShouldPersistTaps="handled">
        <TextInput
          className="mt-4 h-13 rounded-2xl bg-background-100 px-4 text-md text-typography-main"
          placeholder="Try the keyboard here"
        />
        <SectionCard
          items={PAGES.map((name) => ({
            title: name.replace(/(?<=.)[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`),
            chevron: AppIconSet.ChevronRightIcon,
            onPress: () => navigation.navigate(name),
          }))}
        />
      </PageContent>
    </PageContainer>
  );
}
