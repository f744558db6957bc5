export function VoiceFooter() {
  return null;
}
