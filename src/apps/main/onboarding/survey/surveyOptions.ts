import { type AppIcon, AppIconSet } from "../../../../ui/icons/AppIconSet";

export interface SurveyAnswerOption {
  icon: AppIcon;
  /** Translation key of the option's label. */
  label: string;
  /** Answer that is sent to the server if the user selects this option. */
  value: string;
}

const createAnswerOptions = (
  question: 1 | 2,
  icons: Record<string, AppIcon>,
): SurveyAnswerOption[] =>
  Object.entries(icons).map(([value, icon]) => ({
    icon,
    label: `survey__question_${question}__option__${value}`,
    value,
  }));

export const AnswerOptions1 = createAnswerOptions(1, {
  instagram: AppIconSet.InstagramIcon,
  x_twitter: AppIconSet.XIcon,
  tiktok: AppIconSet.TikTokIcon,
  facebook: AppIconSet.FacebookIcon,
  youtube: AppIconSet.YouTubeIcon,
  linkedin: AppIconSet.LinkedInIcon,
  newsletter_blog_podcast: AppIconSet.SignalIcon,
  friend_colleague: AppIconSet.UsersIcon,
  search_engine: AppIconSet.SearchIcon,
  ai_tools: AppIconSet.StarOutlinedIcon,
  other: AppIconSet.DotIcon,
});

export const AnswerOptions2 = createAnswerOptions(2, {
  leadership: AppIconSet.CompassIcon,
  consultant: AppIconSet.FistBumpIcon,
  operations: AppIconSet.SettingsIcon,
  engineering_data: AppIconSet.CodeSnippetIcon,
  product_design: AppIconSet.ConnectAppsIcon,
  sales: AppIconSet.TrendUpIcon,
  marketing: AppIconSet.AnnouncementIcon,
  customer_support: AppIconSet.CustomerIcon,
  people_hr: AppIconSet.UsersIcon,
  legal: AppIconSet.BalancingScaleIcon,
  creator: AppIconSet.MagicWandIcon,
  writer: AppIconSet.PenToolIcon,
  educator: AppIconSet.BookOpenIcon,
  student: AppIconSet.GraduationHatIcon,
  healthcare: AppIconSet.StethoscopeIcon,
  finance: AppIconSet.CurrencyDollarIcon,
  other: AppIconSet.DotIcon,
});

const OTHER_OPTION = "other";

/**
 * Returns the options in random order, so that their position doesn't influence the answers.
 * "Other" always comes last.
 */
export function buildShuffledOptions(options: SurveyAnswerOption[]): SurveyAnswerOption[] {
  const shuffled = options.filter(({ value }) => value !== OTHER_OPTION);
  for (let lastIndex = shuffled.length - 1; lastIndex > 0; lastIndex--) {
    const randomIndex = Math.floor(Math.random() * (lastIndex + 1));
    const [option] = shuffled.splice(randomIndex, 1);
    if (option) shuffled.splice(lastIndex, 0, option);
  }
  return [...shuffled, ...options.filter(({ value }) => value === OTHER_OPTION)];
}
