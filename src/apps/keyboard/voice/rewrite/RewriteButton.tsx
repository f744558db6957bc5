export function RewriteButton() {
  return null;
}
