export function RewritePanel() {
  return null;
}
