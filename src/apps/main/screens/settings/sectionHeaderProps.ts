/** Style of the headers above groups of settings. */
export const sectionHeaderProps = {
  iconStyle: { width: 20, height: 20, marginLeft: 4 },
  titleSize: "md",
  titleClassName: "font-semibold text-typography-tertiary",
} as const;
