import { brandLogos } from "./brandLogos";
import type { Drawing } from "./Drawing";
import { LOGO_SYMBOL, logoLetters } from "./logo";
import {
  createCirclePath,
  createGearPath,
  createGlobePath,
  createPolygonPath,
  createRectanglePath,
  createSparklePath,
  createStarPath,
} from "./shapePaths";

const HOUSE_PATH = createPolygonPath(
  2.4,
  [4.2, 10, 1.7],
  [12.5, 2.9, 1.7],
  [20.8, 10, 1.7],
  [20.8, 20.4],
  [4.2, 20.4],
);
const BOOK_PATH =
  "M7.1 3.5h10.1a2.2 2.2 0 0 1 2.2 2.2v14.8H7.1a2.5 2.5 0 0 1-2.5-2.5V6a2.5 2.5 0 0 1 2.5-2.5z";
const HEAD_PATH = createCirclePath(12, 7.5, 3.8);
const SHOULDERS_PATH = "M4.6 20.2a7.7 7.7 0 0 1 14.8 0z";
const ENVELOPE_PATH = createRectanglePath(2.3, 4, 15.4, 12, 2.5);
const ENVELOPE_FLAP_PATH = "M2.9 5.7 8.7 10.3a2.1 2.1 0 0 0 2.6 0L17.1 5.7";
const SHIELD_PATH =
  "M12 2.9 18.4 5.2a1.5 1.5 0 0 1 1 1.4v4.6a11 11 0 0 1-7.4 10.1 11 11 0 0 1-7.4-10.1V6.6a1.5 1.5 0 0 1 1-1.4z";

/** Drawings of the main app's icons. */
export const appIcons = {
  AboutIcon: {
    box: [20, 20],
    shapes: [
      { line: `${createCirclePath(10, 10, 7.3)}M10 9.5v4`, area: createCirclePath(10, 6.5, 1.05) },
    ],
  },
  AccountIcon: { box: [24, 24], shapes: [{ line: HEAD_PATH + SHOULDERS_PATH }] },
  AccountIconFilled: {
    box: [24, 24],
    shapes: [{ line: HEAD_PATH + SHOULDERS_PATH, area: HEAD_PATH + SHOULDERS_PATH }],
  },
  AddIcon: { box: [20, 20], shapes: [{ line: "M10 4.2v11.6M4.2 10h11.6" }] },
  AndroidIcon: brandLogos.Android,
  AnnouncementIcon: {
    box: [16, 16],
    shapes: [
      {
        line: `${createPolygonPath(1.2, [1.9, 5.5], [5.9, 5.5], [11.6, 2.4], [11.6, 12.4], [5.9, 9.3], [1.9, 9.3])}M4.3 9.5l.9 4.1M14.2 6.2v2.4`,
      },
    ],
  },
  AppleIcon: brandLogos.Apple,
  ArrowIcon: { box: [18, 18], shapes: [{ line: "M4.9 13.1 13 5M6.4 4.9h6.7v6.7" }] },
  ArrowRightIcon: { box: [14, 14], shapes: [{ line: "M2.2 7h9.4M7.7 3.1 11.6 7 7.7 10.9" }] },
  BalancingScaleIcon: {
    box: [16, 16],
    shapes: [
      {
        line: "M8 2v11.8M5.2 13.8h5.6M3.3 4.1h9.4M1.3 9.4 3.3 4.1l2 5.3a2.1 2.1 0 0 1-4 0zM10.7 9.4l2-5.3 2 5.3a2.1 2.1 0 0 1-4 0z",
      },
    ],
  },
  BookOpenIcon: {
    box: [16, 16],
    shapes: [
      {
        line: "M8 4.7a3.2 3.2 0 0 0-3.2-2.1H1.7v9.6h3.4A3.2 3.2 0 0 1 8 13.8a3.2 3.2 0 0 1 2.9-1.6h3.4V2.6h-3.1A3.2 3.2 0 0 0 8 4.7zM8 4.7v9",
        evenOdd: true,
      },
    ],
  },
  ChatGPTIcon: brandLogos.ChatGPT,
  CheckCircleIcon: {
    box: [48, 48],
    shapes: [
      {
        area: createCirclePath(24, 24, 20),
        cutLine: "M15 24.6l6.2 6.2L33.2 18",
        width: 3.6,
        evenOdd: true,
      },
    ],
  },
  CheckCircleOutlinedIcon: {
    box: [16, 16],
    shapes: [{ line: `${createCirclePath(8, 8, 6.2)}M5.2 8.2l1.9 1.9 3.7-4` }],
  },
  CheckIcon: { box: [20, 20], shapes: [{ line: "M4.1 10.6l3.9 3.9 7.9-8.9" }] },
  ChevronDownIcon: { box: [14, 14], shapes: [{ line: "M3.2 5.2 7 9l3.8-3.8" }] },
  ChevronIcon: { box: [18, 18], shapes: [{ line: "M6.9 4 11.9 9l-5 5" }] },
  ChevronLeftIcon: { box: [24, 24], shapes: [{ line: "M14.9 5.2 8.1 12l6.8 6.8" }] },
  ChevronRightIcon: { box: [14, 14], shapes: [{ line: "M5.2 3.2 9 7l-3.8 3.8" }] },
  ClockIcon: {
    box: [16, 16],
    shapes: [{ line: `${createCirclePath(8, 8, 6.2)}M8 4.6V8l2.3 1.4`, opacity: 0.5 }],
  },
  CloseIcon: { box: [18, 18], shapes: [{ line: "M4.2 4.2l9.6 9.6M13.8 4.2l-9.6 9.6" }] },
  CloseIconAndroid: { box: [16, 16], shapes: [{ line: "M3.8 3.8l8.4 8.4M12.2 3.8l-8.4 8.4" }] },
  CodeSnippetIcon: {
    box: [16, 16],
    shapes: [{ line: "M4.7 4.6 1.4 8l3.3 3.4M11.3 4.6 14.6 8l-3.3 3.4M9.2 3 6.8 13" }],
  },
  CompassIcon: {
    box: [16, 16],
    shapes: [
      { area: createPolygonPath(0.5, [11.1, 4.9], [9.3, 9.3], [4.9, 11.1], [6.7, 6.7]) },
      { line: createCirclePath(8, 8, 6.2), evenOdd: true },
    ],
  },
  ComputerIcon: {
    box: [20, 20],
    shapes: [{ line: `${createRectanglePath(2.3, 3.6, 15.4, 10, 2.2)}M10 13.6v3M6.6 16.6h6.8` }],
  },
  ConnectAppsIcon: {
    box: [16, 16],
    shapes: [
      { line: createRectanglePath(2, 2, 4.4, 4.4, 1.3) },
      { line: createRectanglePath(9.6, 2, 4.4, 4.4, 1.3) },
      { line: createRectanglePath(2, 9.6, 4.4, 4.4, 1.3) },
      { line: "M11.8 9.4v4.8M9.4 11.8h4.8" },
    ],
  },
  CopyIcon: {
    box: [24, 24],
    shapes: [
      {
        line: `${createRectanglePath(8.8, 8.8, 11.6, 11.6, 2.6)}M5.4 15.2a1.8 1.8 0 0 1-1.8-1.8V6.2a2.6 2.6 0 0 1 2.6-2.6h7.2a1.8 1.8 0 0 1 1.8 1.8`,
      },
    ],
  },
  CurrencyDollarIcon: {
    box: [16, 16],
    shapes: [
      {
        line: "M11.3 5.4a2.4 2.4 0 0 0-2.3-1.8H7.2a2.2 2.2 0 0 0 0 4.4h1.6a2.2 2.2 0 0 1 0 4.4H7a2.4 2.4 0 0 1-2.3-1.8M8 1.7v1.9M8 12.4v1.9",
      },
    ],
  },
  CustomerIcon: {
    box: [16, 16],
    shapes: [
      { line: "M2.7 8.6V8a5.3 5.3 0 0 1 10.6 0v.6M13.3 11.6a2.3 2.3 0 0 1-2.3 2.3H8.6" },
      { area: createRectanglePath(1.2, 7.6, 3.4, 4.7, 1.4), evenOdd: true },
      { area: createRectanglePath(11.4, 7.6, 3.4, 4.7, 1.4), evenOdd: true },
    ],
  },
  DeleteOutlineIcon: {
    box: [20, 20],
    shapes: [
      {
        line: "M3.4 5.4h13.2M7.4 5.2V4.6a1.8 1.8 0 0 1 1.8-1.8h1.6a1.8 1.8 0 0 1 1.8 1.8v.6M5 5.6l.7 9.6a2.1 2.1 0 0 0 2.1 2h4.4a2.1 2.1 0 0 0 2.1-2l.7-9.6M8.4 9v4.6M11.6 9v4.6",
      },
    ],
  },
  DictatedIcon: {
    box: [17, 16],
    shapes: [
      { line: "M2.5 6.7v2.6M5.5 4.2v7.6M8.5 2.2v11.6M11.5 4.9v6.2M14.5 6.9v2.2", opacity: 0.5 },
    ],
  },
  DictionaryIcon: {
    box: [24, 24],
    shapes: [{ line: `${BOOK_PATH}M4.6 18a2.5 2.5 0 0 1 2.5-2.5h12.3M8.8 8h6.4`, evenOdd: true }],
  },
  DictionaryIconFilled: {
    box: [24, 24],
    shapes: [{ line: BOOK_PATH, area: BOOK_PATH, cutLine: "M7.2 18h14M8.8 8h6.4" }],
  },
  DisabledCircleIcon: {
    box: [16, 16],
    shapes: [{ line: `${createCirclePath(8, 8, 6.2)}M3.7 3.7l8.6 8.6`, evenOdd: true }],
  },
  DotIcon: {
    box: [16, 16],
    shapes: [3.2, 8, 12.8].map((x) => ({ area: createCirclePath(x, 8, 1.3) })),
  },
  DragHandleIcon: {
    box: [32, 32],
    shapes: [10.4, 16, 21.6].map((y) => ({ line: `M8.4 ${y}h15.2` })),
  },
  EditIcon: {
    box: [24, 24],
    shapes: [
      {
        line: "M5.2 15.4 15.6 5a2.4 2.4 0 0 1 3.4 3.4L8.6 18.8l-4.7 1.3zM13.4 7.2l3.4 3.4",
        evenOdd: true,
      },
    ],
  },
  EmailIcon: {
    box: [18, 18],
    shapes: [{ line: ENVELOPE_PATH + ENVELOPE_FLAP_PATH, transform: [0.9, 0, 0], width: 1.8 }],
  },
  FacebookIcon: brandLogos.Facebook,
  FeatherIcon: {
    box: [16, 16],
    shapes: [
      {
        line: "M2.2 13.8 10.3 5.7M12.9 8.3 9 12.2H3.8V7l3.9-3.9a3.68 3.68 0 0 1 5.2 5.2zM11.6 9.6H6.4",
      },
    ],
  },
  FeedbackIcon: {
    box: [24, 24],
    shapes: [
      {
        line: "M6.2 3.9h11.6a2.6 2.6 0 0 1 2.6 2.6v8a2.6 2.6 0 0 1-2.6 2.6h-4.6L8.8 20.6v-3.5H6.2a2.6 2.6 0 0 1-2.6-2.6v-8a2.6 2.6 0 0 1 2.6-2.6zM8 8.6h8M8 12.3h4.8",
      },
    ],
  },
  FistBumpIcon: {
    box: [16, 16],
    shapes: [
      {
        line: `${createRectanglePath(2, 5.6, 12, 8.2, 2.7)}M5 5.6v4.6M8 5.6v4.6M11 5.6v2.8M2 10.4h7.4M8 1.4v1.5M4.2 1.9l.8 1.3M11.8 1.9l-.8 1.3`,
      },
    ],
  },
  FlashIcon: {
    box: [17, 16],
    shapes: [
      {
        line: createPolygonPath(
          0.4,
          [9.6, 1.6],
          [3.4, 9.2],
          [8, 9.2, 0],
          [7.4, 14.4],
          [13.6, 6.8],
          [9, 6.8, 0],
        ),
        opacity: 0.5,
      },
    ],
  },
  ForbiddenIcon: {
    box: [24, 24],
    shapes: [{ line: `${createCirclePath(12, 12, 8.7)}M5.9 5.9l12.2 12.2` }],
  },
  GmailIcon: brandLogos.Gmail,
  GoogleIcon: brandLogos.Google,
  GraduationHatIcon: {
    box: [16, 16],
    shapes: [
      {
        line: `${createPolygonPath(0.6, [8, 2.7], [14.8, 6], [8, 9.3], [1.2, 6])}M4 7.6v3.6a5.6 5.6 0 0 0 8 0V7.6M14.3 6.2v4.2`,
      },
    ],
  },
  HelpIcon: {
    box: [20, 20],
    shapes: [
      {
        line: `${createCirclePath(10, 10, 7.3)}M7.7 8a2.3 2.3 0 1 1 3.6 1.9 3 3 0 0 0-1.3 1.9`,
        area: createCirclePath(10, 14.1, 1.05),
        evenOdd: true,
      },
    ],
  },
  HistoryIcon: {
    box: [25, 24],
    shapes: [{ line: `${createCirclePath(12.5, 12, 8.7)}M12.5 7.2V12l3.3 2` }],
  },
  HistoryIconFilled: {
    box: [25, 24],
    shapes: [{ area: createCirclePath(12.5, 12, 9.55), cutLine: "M12.5 7.2V12l3.3 2" }],
  },
  HomeIcon: { box: [25, 24], shapes: [{ line: `${HOUSE_PATH}M9.7 16.2h5.6` }] },
  HomeIconFilled: {
    box: [25, 24],
    shapes: [{ line: HOUSE_PATH, area: HOUSE_PATH, cutLine: "M9.7 16.2h5.6" }],
  },
  HomeIndicatorIcon: {
    box: [24, 24],
    shapes: [
      { area: createRectanglePath(0, 0, 24, 24, 6), fill: "#EBEBEB" },
      { rectangle: [6, 18, 12, 1.6, 0.8], fill: "black", edge: true },
    ],
  },
  HourglassIcon: {
    box: [16, 16],
    shapes: [
      {
        line: "M3.6 2.2h8.8M3.6 13.8h8.8M4.8 2.2v1.6a3.4 3.4 0 0 0 1.3 2.7L8 8l-1.9 1.5a3.4 3.4 0 0 0-1.3 2.7v1.6M11.2 2.2v1.6a3.4 3.4 0 0 1-1.3 2.7L8 8l1.9 1.5a3.4 3.4 0 0 1 1.3 2.7v1.6",
        opacity: 0.5,
      },
    ],
  },
  InfoIcon: {
    box: [14, 14],
    shapes: [
      {
        line: `${createCirclePath(7, 7, 5.5)}M7 6.6v3`,
        area: createCirclePath(7, 4.4, 0.85),
        opacity: 0.75,
      },
    ],
  },
  InstagramIcon: brandLogos.Instagram,
  KeyboardIcon: {
    box: [20, 20],
    shapes: [
      {
        line: `${createRectanglePath(1.9, 4.2, 16.2, 11.6, 2.5)}M7.2 12.5h5.6`,
        area: [5.3, 8.4, 11.6, 14.7].map((x) => createCirclePath(x, 8.2, 0.95)).join(""),
      },
    ],
  },
  LanguageIcon: { box: [20, 20], shapes: [{ line: createGlobePath(10, 10, 7.3) }] },
  LinkArrowIcon: {
    box: [14, 14],
    shapes: [{ line: "M3.7 10.3 10.2 3.8M5 3.7h5.3V9", opacity: 0.75 }],
  },
  LinkedInIcon: brandLogos.LinkedIn,
  LockIcon: {
    box: [20, 20],
    shapes: [
      {
        line: `${createRectanglePath(3.8, 8.4, 12.4, 8.8, 2.3)}M6.6 8.2V6.2a3.4 3.4 0 0 1 6.8 0v2M10 12v1.7`,
      },
    ],
  },
  LogoutIcon: {
    box: [20, 20],
    shapes: [
      {
        line: "M8 3.2H5.7a2.3 2.3 0 0 0-2.3 2.3v9a2.3 2.3 0 0 0 2.3 2.3H8M8.2 10h8.6M13.4 6.6l3.4 3.4-3.4 3.4",
      },
    ],
  },
  MagicWandIcon: {
    box: [16, 16],
    shapes: [
      {
        line: "M2.2 13.8 8 8",
        area:
          createSparklePath(10.6, 5.4, 4.4) +
          createSparklePath(4.4, 3.8, 2.3) +
          createSparklePath(12.9, 12, 2.1),
      },
    ],
  },
  MailIcon: { box: [20, 20], shapes: [{ line: ENVELOPE_PATH + ENVELOPE_FLAP_PATH }] },
  MicrophoneIcon: {
    box: [14, 14],
    shapes: [
      { line: "M2.7 6.3a4.3 4.3 0 0 0 8.6 0M7 10.6v2" },
      { area: createRectanglePath(4.7, 1, 4.6, 7.6, 2.3) },
    ],
  },
  MicrophoneOutlinedIcon: {
    box: [20, 20],
    shapes: [
      {
        line: `${createRectanglePath(7.2, 2.4, 5.6, 9.4, 2.8)}M4.3 9.2a5.7 5.7 0 0 0 11.4 0M10 14.9v2.5`,
      },
    ],
  },
  MobileIcon: {
    box: [24, 24],
    shapes: [{ line: `${createRectanglePath(6.2, 2.7, 11.6, 18.6, 2.8)}M10.7 17.9h2.6` }],
  },
  MoreHorizIcon: {
    box: [24, 24],
    shapes: [5.4, 12, 18.6].map((x) => ({ area: createCirclePath(x, 12, 1.7) })),
  },
  NotesIcon: {
    box: [20, 20],
    shapes: [
      {
        line: `${createRectanglePath(3.9, 2.6, 12.2, 14.8, 2.5)}M7.2 6.9h5.6M7.2 10.1h5.6M7.2 13.3h2.8`,
      },
    ],
  },
  PenToolIcon: {
    box: [16, 16],
    shapes: [
      {
        line: `M2.1 13.9 3.6 7.3 8.2 5 11 7.8 8.7 12.4zM2.3 13.7 6 10M8.2 5l2-2L13 5.8l-2 2${createCirclePath(7, 9, 1.3)}`,
      },
    ],
  },
  RefreshIcon: {
    box: [20, 20],
    shapes: [{ line: "M16.8 10a6.8 6.8 0 1 1-2-4.8l2 2M16.8 3.2v4h-4" }],
  },
  RemoveCircleFilledIcon: {
    box: [20, 20],
    shapes: [
      {
        area: createCirclePath(10, 10, 8.2),
        cutLine: "M6.4 10h7.2",
        fill: "#EC0F38",
        evenOdd: true,
      },
    ],
  },
  RemoveIcon: { box: [24, 24], shapes: [{ stroke: "M6 12h12", width: 2 }] },
  RewriteIcon: {
    box: [16, 16],
    shapes: [
      {
        line: "M5.2 11.4 11.6 5a1.85 1.85 0 0 1 2.6 0 1.85 1.85 0 0 1 0 2.6L7.8 14l-3.5.9z",
        transform: [0.94, 0.3, 0],
        evenOdd: true,
      },
      { area: createSparklePath(3.8, 4.1, 2.5) },
      { area: createSparklePath(12.6, 12.3, 1.9) },
      { area: createSparklePath(8, 1.8, 1.2) },
    ],
  },
  SearchIcon: {
    box: [16, 16],
    shapes: [{ line: `${createCirclePath(7, 7, 4.9)}M10.6 10.6l3.4 3.4` }],
  },
  SelectedIcon: {
    box: [24, 24],
    shapes: [
      { area: createCirclePath(12, 12, 9.2), cutLine: "M7.9 12.3l2.8 2.8 5.4-5.9", evenOdd: true },
    ],
  },
  SelectionIcon: {
    box: [20, 20],
    shapes: [
      {
        line: "M3.2 7V5.5a2.3 2.3 0 0 1 2.3-2.3H7M13 3.2h1.5a2.3 2.3 0 0 1 2.3 2.3V7M16.8 13v1.5a2.3 2.3 0 0 1-2.3 2.3H13M7 16.8H5.5a2.3 2.3 0 0 1-2.3-2.3V13M7.6 7.6h4.8M10 7.6v5",
      },
    ],
  },
  SettingsIcon: {
    box: [20, 20],
    shapes: [{ line: createGearPath(10, 10, 6, 7.9, 5.9) + createCirclePath(10, 10, 2.5) }],
  },
  ShareIcon: {
    box: [20, 20],
    shapes: [
      {
        line: "M10 12.2V2.9M6.5 6.2 10 2.7l3.5 3.5M3.6 10.8v3.9A2.3 2.3 0 0 0 5.9 17h8.2a2.3 2.3 0 0 0 2.3-2.3v-3.9",
      },
    ],
  },
  ShieldLockIcon: {
    box: [24, 24],
    shapes: [
      { line: SHIELD_PATH, evenOdd: true },
      {
        line: "M10.2 11V9.8a1.8 1.8 0 0 1 3.6 0V11",
        area: createRectanglePath(8.4, 10.8, 7.2, 5, 1.3),
        width: 1.5,
        evenOdd: true,
      },
    ],
  },
  SignalIcon: {
    box: [16, 12],
    shapes: [
      {
        line: "M1.3 4.3a9.6 9.6 0 0 1 13.4 0M4 7.2a5.7 5.7 0 0 1 8 0",
        area: createCirclePath(8, 10, 1.2),
      },
    ],
  },
  SlackIcon: brandLogos.Slack,
  SpotlightIcon: {
    box: [24, 24],
    shapes: [
      { rectangle: [0.5, 0.5, 23, 23, 11.5], fill: "#3F7C9C", edge: true },
      { line: `${createCirclePath(11, 11, 4.2)}M14.1 14.1l3.4 3.4`, fill: "white" },
    ],
  },
  StarIcon: {
    box: [16, 16],
    shapes: [
      { line: createStarPath(8, 8.5, 5, 6.3, 2.9, 0.3), area: createStarPath(8, 8.5, 5, 6.3, 2.9) },
    ],
  },
  StarOutlinedIcon: { box: [16, 16], shapes: [{ line: createStarPath(8, 8.5, 5, 6.3, 2.9, 0.3) }] },
  StethoscopeIcon: {
    box: [16, 16],
    shapes: [
      {
        line: `M3.2 2.2H2v3.6a3.7 3.7 0 0 0 7.4 0V2.2H8.2M5.7 9.5v1a3.65 3.65 0 0 0 7.3 0V9.1${createCirclePath(13, 7.6, 1.5)}`,
      },
    ],
  },
  SwitchKeyboardIcon: {
    box: [24, 24],
    shapes: [{ line: createGlobePath(12, 12, 8.7), evenOdd: true }],
  },
  TalvoranLogoIcon: { box: [15, 16], shapes: [{ ...LOGO_SYMBOL, transform: [0.86, -1.1, -0.6] }] },
  TalvoranLogoTitleIcon: {
    box: [164, 36],
    shapes: [...logoLetters, LOGO_SYMBOL].map((shape) => ({
      ...shape,
      transform: [1.78, 0.1, 0.2],
    })),
  },
  TalvoranTitleIcon: {
    box: [84, 19],
    shapes: logoLetters.map((shape) => ({ ...shape, transform: [1.3, -34.2, -2.85] })),
  },
  TikTokIcon: brandLogos.TikTok,
  TranslateIcon: {
    box: [16, 16],
    shapes: [
      {
        line: "M1.5 3.7h7.6M5.3 1.9v1.8M7.7 3.9a9 9 0 0 1-5.9 6.3M3.2 6.1a7.2 7.2 0 0 0 3.6 3.5M7.8 14.1l3.3-7.4 3.3 7.4M8.9 11.7h4.4",
      },
    ],
  },
  TrendUpIcon: {
    box: [16, 16],
    shapes: [{ line: "M1.6 11.6 6 7.2l2.7 2.7 5.7-5.7M10.3 4.1h4.1v4.1" }],
  },
  UsersIcon: {
    box: [16, 16],
    shapes: [
      {
        line: `${createCirclePath(6, 5, 2.7)}M1.3 13.6a4.9 4.9 0 0 1 9.4 0M10.6 2.4a2.7 2.7 0 0 1 0 5.2M12.4 10a4.9 4.9 0 0 1 2.4 3.6`,
      },
    ],
  },
  WhatsAppIcon: brandLogos.WhatsApp,
  WindowsIcon: brandLogos.Windows,
  XIcon: brandLogos.X,
  YouTubeIcon: brandLogos.YouTube,
} satisfies Record<string, Drawing>;
