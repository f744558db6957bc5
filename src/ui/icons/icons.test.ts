import { expect, it } from "vitest";
import { madeIcons } from "../../../scripts/icons/madeIcons";
import madeAppIcons from "./appIcons.json";
import { appIcons } from "./drawings/appIcons";
import type { Drawing } from "./drawings/Drawing";
import { keyboardIcons } from "./drawings/keyboardIcons";
import madeKeyboardIcons from "./keyboardIcons.json";

/** Size, paths, and what else callers rely on. */
const ICONS = `
AboutIcon 20x20 1
AccountIcon 24x24 1
AccountIconFilled 24x24 1
AddIcon 20x20 1
AndroidIcon 24x24 1 even-odd 1
AnnouncementIcon 16x16 1
AppleIcon 18x18 1
ArrowIcon 18x18 1
ArrowRightIcon 14x14 1
BalancingScaleIcon 16x16 1
BookOpenIcon 16x16 1 even-odd 1
ChatGPTIcon 20x20 1 in white,black
CheckCircleIcon 48x48 1 even-odd 1
CheckCircleOutlinedIcon 16x16 1
CheckIcon 20x20 1
ChevronDownIcon 14x14 1
ChevronIcon 18x18 1
ChevronLeftIcon 24x24 1
ChevronRightIcon 14x14 1
ClockIcon 16x16 1 opacity 0.5
CloseIcon 18x18 1
CloseIconAndroid 16x16 1
CodeSnippetIcon 16x16 1
CompassIcon 16x16 2 even-odd 2
ComputerIcon 20x20 1
ConnectAppsIcon 16x16 4
CopyIcon 24x24 1
CurrencyDollarIcon 16x16 1
CustomerIcon 16x16 3 even-odd 2,3
DeleteOutlineIcon 20x20 1
DictatedIcon 17x16 1 opacity 0.5
DictionaryIcon 24x24 1 even-odd 1
DictionaryIconFilled 24x24 1
DisabledCircleIcon 16x16 1 even-odd 1
DotIcon 16x16 3
DragHandleIcon 32x32 3
EditIcon 24x24 1 even-odd 1
EmailIcon 18x18 1
FacebookIcon 14x14 2
FeatherIcon 16x16 1
FeedbackIcon 24x24 1
FistBumpIcon 16x16 1
FlashIcon 17x16 1 opacity 0.5
ForbiddenIcon 24x24 1
GmailIcon 20x20 5 even-odd 4 in white,#4285F4,#34A853,#FBBC04,#EA4335,#C5221F
GoogleIcon 18x18 4 in #FFC107,#FF3D00,#4CAF50,#1976D2
GraduationHatIcon 16x16 1
HelpIcon 20x20 1 even-odd 1
HistoryIcon 25x24 1
HistoryIconFilled 25x24 1
HomeIcon 25x24 1
HomeIconFilled 25x24 1
HomeIndicatorIcon 24x24 1 in #EBEBEB,black
HourglassIcon 16x16 1 opacity 0.5
InfoIcon 14x14 1 opacity 0.75
InstagramIcon 12x12 1
KeyboardIcon 20x20 1
LanguageIcon 20x20 1
LinkArrowIcon 14x14 1 opacity 0.75
LinkedInIcon 12x12 1 even-odd 1
LockIcon 20x20 1
LogoutIcon 20x20 1
MagicWandIcon 16x16 1
MailIcon 20x20 1
MicrophoneIcon 14x14 2
MicrophoneOutlinedIcon 20x20 1
MobileIcon 24x24 1
MoreHorizIcon 24x24 3
NotesIcon 20x20 1
PenToolIcon 16x16 1
RefreshIcon 20x20 1
RemoveCircleFilledIcon 20x20 1 even-odd 1 in #EC0F38
RemoveIcon 24x24 1
RewriteIcon 16x16 4 even-odd 1
SearchIcon 16x16 1
SelectedIcon 24x24 1 even-odd 1
SelectionIcon 20x20 1
SettingsIcon 20x20 1
ShareIcon 20x20 1
ShieldLockIcon 24x24 2 even-odd 1,2
SignalIcon 16x12 1
SlackIcon 20x20 4 even-odd 1,2,3,4 in white,#36C5F0,#2EB67D,#ECB22E,#E01E5A
SpotlightIcon 24x24 1 in #3F7C9C,white
StarIcon 16x16 1
StarOutlinedIcon 16x16 1
StethoscopeIcon 16x16 1
SwitchKeyboardIcon 24x24 1 even-odd 1
TalvoranLogoIcon 15x16 1
TalvoranLogoTitleIcon 164x36 9
TalvoranTitleIcon 84x19 8
TikTokIcon 11x12 1
TranslateIcon 16x16 1
TrendUpIcon 16x16 1
UsersIcon 16x16 1
WhatsAppIcon 20x20 4 even-odd 4 in white,#B3B3B3,white,#57D163-#23B33A,white
WindowsIcon 24x24 4
XIcon 12x12 1
YouTubeIcon 13x9 1
`;

function described({ box, shapes }: Drawing): string {
  const paths = shapes.filter((shape) => !("rectangle" in shape));
  const evenOdd = paths.flatMap((path, index) => ("evenOdd" in path ? [index + 1] : []));
  const fills = shapes.flatMap((shape) => ("fill" in shape && shape.fill ? [shape.fill] : []));
  const colors = fills.map((fill) =>
    typeof fill === "string" ? fill : `${fill.from[2]}-${fill.to[2]}`,
  );
  const opacity = shapes.flatMap((shape) => ("opacity" in shape ? [shape.opacity] : []));
  return [
    `${box[0]}x${box[1]} ${paths.length}`,
    evenOdd.length ? `even-odd ${evenOdd}` : "",
    opacity.length ? `opacity ${opacity}` : "",
    colors.length ? `in ${colors}` : "",
  ]
    .filter(Boolean)
    .join(" ");
}

it("has every icon in its size, with its shapes and colours", () => {
  const icons = Object.entries<Drawing>(appIcons);
  expect(icons.map(([name, icon]) => `${name} ${described(icon)}`).join("\n")).toBe(ICONS.trim());
});

it.each([
  ["main app", appIcons, madeAppIcons],
  ["keyboard", keyboardIcons, madeKeyboardIcons],
])("shows the %s's icons as they are drawn now (npm run icons)", (_, drawings, made) => {
  expect(JSON.parse(JSON.stringify(madeIcons(drawings)))).toEqual(made);
});
