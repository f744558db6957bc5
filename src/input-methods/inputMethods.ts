import type { KeyboardAppEntry } from "../foundation/native/stored/KeyboardSettings";
import type { InputMethod } from "./InputMethod";
import { bulgarianInputMethod } from "./languages/bulgarian";
import { catalanInputMethod } from "./languages/catalan";
import { chinese9KeyInputMethod, chinesePinyinInputMethod } from "./languages/chinese";
import { croatianInputMethod } from "./languages/croatian";
import { danishInputMethod } from "./languages/danish";
import { dutchInputMethod } from "./languages/dutch";
import { englishInputMethod } from "./languages/english";
import { estonianInputMethod } from "./languages/estonian";
import { finnishInputMethod } from "./languages/finnish";
import { frenchCanadaInputMethod, frenchInputMethod } from "./languages/french";
import { germanInputMethod } from "./languages/german";
import { hungarianInputMethod } from "./languages/hungarian";
import { indonesianInputMethod } from "./languages/indonesian";
import { italianInputMethod } from "./languages/italian";
import { japanese12KeyInputMethod } from "./languages/japanese";
import { koreanInputMethod } from "./languages/korean";
import { latvianInputMethod } from "./languages/latvian";
import { lithuanianInputMethod } from "./languages/lithuanian";
import { malayInputMethod } from "./languages/malay";
import { norwegianInputMethod } from "./languages/norwegian";
import { polishInputMethod } from "./languages/polish";
import { portugueseBrazilInputMethod, portugueseInputMethod } from "./languages/portuguese";
import { romanianInputMethod } from "./languages/romanian";
import { russianInputMethod } from "./languages/russian";
import { serbianLatinInputMethod } from "./languages/serbian";
import { slovakInputMethod } from "./languages/slovak";
import { slovenianInputMethod } from "./languages/slovenian";
import { spanishInputMethod, spanishMexicoInputMethod } from "./languages/spanish";
import { swahiliInputMethod } from "./languages/swahili";
import { swedishInputMethod } from "./languages/swedish";
import { chineseTWPinyinInputMethod } from "./languages/traditionalChinese";
import { turkishInputMethod } from "./languages/turkish";
import { ukrainianInputMethod } from "./languages/ukrainian";

/**
 * The apps list the input methods in this order. The first one that matches the interface language
 * is the default keyboard.
 */
const INPUT_METHODS: InputMethod[] = [
  englishInputMethod,
  chinesePinyinInputMethod,
  chinese9KeyInputMethod,
  chineseTWPinyinInputMethod,
  japanese12KeyInputMethod,
  dutchInputMethod,
  spanishInputMethod,
  spanishMexicoInputMethod,
  indonesianInputMethod,
  portugueseInputMethod,
  portugueseBrazilInputMethod,
  frenchInputMethod,
  frenchCanadaInputMethod,
  russianInputMethod,
  germanInputMethod,
  croatianInputMethod,
  hungarianInputMethod,
  estonianInputMethod,
  finnishInputMethod,
  italianInputMethod,
  latvianInputMethod,
  lithuanianInputMethod,
  malayInputMethod,
  norwegianInputMethod,
  polishInputMethod,
  koreanInputMethod,
  bulgarianInputMethod,
  catalanInputMethod,
  danishInputMethod,
  romanianInputMethod,
  slovakInputMethod,
  slovenianInputMethod,
  serbianLatinInputMethod,
  swedishInputMethod,
  swahiliInputMethod,
  turkishInputMethod,
  ukrainianInputMethod,
];

const INPUT_METHODS_BY_ID = new Map(
  INPUT_METHODS.map((inputMethod) => [inputMethod.id, inputMethod]),
);

export const getAllInputMethods = (): readonly InputMethod[] => INPUT_METHODS;

export const getInputMethod = ({
  locale,
  variant,
}: Pick<InputMethod, "locale" | "variant">): InputMethod | undefined =>
  INPUT_METHODS_BY_ID.get(`ime:${locale}:${variant}`);

export const getInputMethodByView = (entry: KeyboardAppEntry): InputMethod | undefined =>
  entry.type === "ime"
    ? getInputMethod({ locale: entry.locale, variant: entry.input_method })
    : undefined;

export const hasMultipleInputMethodVariants = (wantedLocale: string): boolean =>
  INPUT_METHODS.filter(({ locale }) => locale === wantedLocale).length > 1;
