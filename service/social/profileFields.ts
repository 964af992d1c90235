import { randomInt } from 'node:crypto'
import { z } from 'zod'
import type { SocialPrivacy } from '../context'
import { ServiceError } from '../errors'
import { flag, maybe, name, text } from '../fields'
import { words } from './words'

const ADJECTIVES =
  'big bold calm cool cozy fast fine glad keen kind late mild neat new nice odd old pure rare real red shy soft tall tidy tiny warm wild wise young'
const ANIMALS =
  'ant ape bat bear bee bird cat cow crab crow deer dog dove duck eel elk emu fish fox frog goat gull hare hawk hen ibex lamb lark lion lynx mole moth newt orca owl pony puma seal swan toad wolf wren'

const randomWord = (words: string) => {
  const list = words.split(' ')
  return list[randomInt(list.length)]
}

/** Short and readable, such as "calmfox42": people without a name are shown by it. */
export const newHandle = () =>
  `${randomWord(ADJECTIVES)}${randomWord(ANIMALS)}${randomInt(10, 1000)}`

/** Empty text is none. */
const orNone = (field: z.ZodType<string>) => field.transform((sent) => sent || null).nullish()

const privacy = z.object({
  dm: maybe(z.enum(['all', 'following', 'friends', 'off'])),
  pnl: maybe(z.enum(['pct', 'amount', 'hidden'])),
  holdings: maybe(z.enum(['none', 'who', 'amount'])),
} satisfies Record<keyof SocialPrivacy, z.ZodType>)

/** What a user may change; fields that are left out stay as they are. */
export const profileChanges = {
  handle: maybe(text(100)).transform((handle) => handle?.toLowerCase()),
  displayName: orNone(name(40)),
  bio: orNone(words(160, 5)),
  avatarUrl: orNone(text(500)),
  showAddress: maybe(flag),
  privacy: maybe(privacy),
}

export function checkHandle(handle: string) {
  if (!/^[a-z0-9_]{3,32}$/.test(handle)) {
    throw new ServiceError(400, '用户名只能用小写字母、数字、下划线,3–32 位', 'BAD_HANDLE')
  }
}
