/** 65 → "01:05", 3605 → "1:00:05" */
export function clockText(seconds: number): string {
  const two = (part: number) => String(part).padStart(2, '0')
  const hours = Math.floor(seconds / 3600)
  // Minutes wrap at the hour: for 3605, 60 % 60 gives "00", then "05".
  const rest = `${two(Math.floor(seconds / 60) % 60)}:${two(seconds % 60)}`
  return hours > 0 ? `${hours}:${rest}` : rest
}
