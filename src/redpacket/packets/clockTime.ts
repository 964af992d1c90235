import { readTime } from '../rewards/airdrop/season'

const two = (part: number) => String(part).padStart(2, '0')

/** "3-05 16:07" by the clock of the device; nothing for a text that is no time. */
export function clockTime(text?: string): string {
  const time = new Date(readTime(text))
  if (Number.isNaN(time.getTime())) return ''
  const day = `${time.getMonth() + 1}-${two(time.getDate())}`
  return `${day} ${two(time.getHours())}:${two(time.getMinutes())}`
}
