import { z } from 'zod'
import { decimalText } from '../src/format/amounts'

/** The fields that requests are made of. Each has an end, however much somebody sends. */

/** Clients send null, or nothing after the "=" of a query, for what they don't have. */
export const maybe = <Schema extends z.ZodType>(schema: Schema) =>
  z.preprocess((sent) => (sent === null || sent === '' ? undefined : sent), schema.optional())

/** Read backwards, "gpj.exe" is a picture, and a link leads to another site. */
const TURNED = /[\u202a-\u202e\u2066-\u2069]/g
/** No alphabet needs more accents on a letter; hundreds of them cover the rows above. */
const PILED = /(\p{M}{5})\p{M}+/gu
const straight = (sent: string) => sent.replace(TURNED, '').replace(PILED, '$1')

export const text = (most = 200) =>
  z
    .string()
    .trim()
    .overwrite((sent) => (sent.length > most ? sent : straight(sent).trim())) // or it is refused
    .max(most)
/** Some letters take no room, or are drawn as nothing. */
export const hasVisibleText = (text: string) =>
  /[^\s\p{Cc}\p{Default_Ignorable_Code_Point}\u2800]/u.test(text)
/** What people or things are called: one line, and nothing when none of it can be seen. */
export const name = (most = 200) =>
  text(most).transform((sent) => (hasVisibleText(sent) ? sent.replace(/[\s\p{Cc}]+/gu, ' ') : ''))
/** The beginning of a text, without half an emoji at its end. None of it reads backwards. */
export const truncate = (text: string, most = 200) =>
  straight(text)
    .slice(0, most)
    .replace(/[\uD800-\uDBFF]$/, '')
/** A text that may be cut, such as the name of a file. */
export const truncated = (most = 200) => z.string().transform((sent) => truncate(sent.trim(), most))

/** Clients send numbers as text in paths and queries, and some in bodies too. */
const fromText = (sent: unknown) =>
  typeof sent === 'string' && /^-?\d+(\.\d+)?(e[+-]?\d+)?$/i.test(sent.trim()) ? Number(sent) : sent

export const number = z.preprocess(fromText, z.number())
/** A whole number from 0 on: a count, a position in a list, seconds. */
export const whole = (most = Number.MAX_SAFE_INTEGER) =>
  z.preprocess(fromText, z.int().min(0).max(most))
export const id = whole()
export const flag = z.boolean()
export const list = <Schema extends z.ZodType>(schema: Schema, most = 100) =>
  z.array(schema).max(most)

/** An exact amount in whole units, as in "0.1". No chain counts further than 80 digits. */
export const amount = z.union([z.string().max(100), z.number()]).transform((sent, { addIssue }) => {
  const exact = decimalText(sent) ?? ''
  if (!exact || exact.length > 80) addIssue('no amount')
  return exact
})

/** An address, a hash or a contract of any chain. */
export const address = text(128)

/** How many rows a page shall have. What makes no sense gets the usual number. */
export const pageSize = (usual: number, most: number) =>
  z
    .preprocess(fromText, z.int().positive())
    .catch(usual)
    .transform((rows) => Math.min(rows, most))

/** Counted from 1. */
export const pageNumber = pageSize(1, 1_000_000)
