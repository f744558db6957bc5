export function SelectModePanel() {
  return null;
}
