/*
 * Generates random handles and defines the rules for editing a profile. The schema only lowercases
 * a handle, so its format needs a separate call of checkHandle afterwards. For the nullable texts,
 * an empty value becomes null and clears the field, while undefined leaves it alone.
 */
import { randomInt } from 'node:crypto'
import { z } from 'zod'
import type { SocialPrivacy } from '../context'
import { ServiceError } from '../errors'
import { flag, maybe, name, text } from '../fields'
import { words } from './words'

/**
 * These 24 words and the 21 below form 504 pairs. With a maxNumber of 100, the numbers 10 to 99
 * make that 45,360 handles of eight characters.
 */
const FIRST =
  'big day dew elf fig fir fun gem ice icy ink ivy joy new oak old red sea shy sky sun tea top zen'
const SECOND = 'ant ape bat bee cat cow cub doe dog eel elk emu ewe fox hen jay koi owl pup ram yak'

const randomWord = (words: string) => {
  const list = words.split(' ')
  return list[randomInt(list.length)]
}

/** Creates a handle such as "redfox42". Longer ones don't fit under a seat in live rooms. */
export const newHandle = (maxNumber: number) =>
  `${randomWord(FIRST)}${randomWord(SECOND)}${randomInt(10, maxNumber)}`

/** Treats an empty text as absent. */
const orNone = (field: z.ZodType<string>) => field.transform((sent) => sent || null).nullish()

/**
 * The satisfies clause makes compiling fail if SocialPrivacy gains a setting that is missing here.
 */
const privacy = z.object({
  dm: maybe(z.enum(['all', 'following', 'friends', 'off'])),
  pnl: maybe(z.enum(['pct', 'amount', 'hidden'])),
  holdings: maybe(z.enum(['none', 'who', 'amount'])),
} satisfies Record<keyof SocialPrivacy, z.ZodType>)

/** Editable fields. Absent ones keep their value. */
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
