import { randomInt } from 'node:crypto'
import { z } from 'zod'
import { languages } from '../../src/i18n/languages'
import type { SocialPrivacy } from '../context'
import { ServiceError } from '../errors'
import { flag, maybe, text } from '../fields'
import { inLanguage, type LangCode } from '../language'

export const newHandle = () => `user${randomInt(1e9).toString().padStart(9, '0')}`

/** Empty text is none. */
const words = (most: number) =>
  text(most)
    .transform((sent) => sent || null)
    .nullish()

const privacy = z.object({
  dm: maybe(z.enum(['all', 'following', 'friends', 'off'])),
  pnl: maybe(z.enum(['pct', 'amount', 'hidden'])),
  holdings: maybe(z.enum(['none', 'who', 'amount'])),
} satisfies Record<keyof SocialPrivacy, z.ZodType>)

/** What a user may change; fields that are left out stay as they are. */
export const profileChanges = {
  handle: maybe(text(100)).transform((handle) => handle?.toLowerCase()),
  displayName: words(40),
  bio: words(160),
  avatarUrl: words(500),
  showAddress: maybe(flag),
  privacy: maybe(privacy),
}

/** Letters and digits that a reader takes for one of the app's own name. */
const LOOKALIKES: Record<string, string> = {
  '1': 'l',
  '|': 'l',
  '!': 'l',
  i: 'l',
  ı: 'l',
  і: 'l',
  ӏ: 'l',
  ι: 'l',
  '3': 'e',
  е: 'e',
  ε: 'e',
  '2': 'z',
  ζ: 'z',
  ν: 'v',
  ѵ: 'v',
  а: 'a',
  α: 'a',
  '4': 'a',
  '@': 'a',
  п: 'n',
  ո: 'n',
  η: 'n',
}

const lettersOf = (name: string) =>
  name
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]/gu, '')

/** The assistant answers in groups under this name, and people do what it says. */
const isAssistant = (name: string) =>
  (Object.keys(languages) as LangCode[]).some((lang) =>
    lettersOf(name).includes(lettersOf(inLanguage('AI 助手', lang))),
  )

/** A name that readers could take for the app itself, or for one that the app has verified. */
export function posesAsOfficial(name: string): boolean {
  const letters = [...name.normalize('NFKD').toLowerCase()].map((char) => LOOKALIKES[char] ?? char)
  return (
    letters
      .join('')
      .replace(/[^a-z]/g, '')
      .includes('zelvlan') ||
    /[✓✔☑✅]/u.test(name) ||
    /[\u202a-\u202e\u2066-\u2069]/.test(name) || // read backwards, any letters make the name
    isAssistant(name)
  )
}

/** Whatever others read as the name of somebody, or of a group. */
export function checkName(name: string | null | undefined) {
  if (name && posesAsOfficial(name)) {
    throw new ServiceError(400, '昵称不能冒充 Zelvian 官方', 'OFFICIAL_NAME')
  }
}

export function checkHandle(handle: string) {
  if (!/^[a-z0-9_]{3,32}$/.test(handle)) {
    throw new ServiceError(400, '用户名只能用小写字母、数字、下划线,3–32 位', 'BAD_HANDLE')
  }
}
