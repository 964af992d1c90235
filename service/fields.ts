import { z } from 'zod'
import { decimalText } from '../src/format/amounts'

/** Schemas for the fields of requests. All have a maximum length, size or value. */

/** Clients send null, or an empty query parameter, for missing values. */
export const maybe = <Schema extends z.ZodType>(schema: Schema) =>
  z.preprocess((sent) => (sent === null || sent === '' ? undefined : sent), schema.optional())

/**
 * Control characters for right-to-left text. They could show "gpj.exe" as "exe.jpg", or hide where a link
 * leads.
 */
const BIDI_CONTROLS = /[\u202a-\u202e\u2066-\u2069]/g
/** No alphabet needs more than five accents on a letter. Hundreds of them would cover the lines above. */
const STACKED_ACCENTS = /(\p{M}{5})\p{M}+/gu
const sanitize = (sent: string) => sent.replace(BIDI_CONTROLS, '').replace(STACKED_ACCENTS, '$1')

export const text = (max = 200) =>
  z
    .string()
    .trim()
    .overwrite((sent) => (sent.length > max ? sent : sanitize(sent).trim())) // longer texts are refused
    .max(max)
/** Some letters are invisible or have no width. */
export const hasVisibleText = (text: string) =>
  /[^\s\p{Cc}\p{Default_Ignorable_Code_Point}\u2800]/u.test(text)
/** A single-line name. Becomes empty if nothing in it is visible. */
export const name = (max = 200) =>
  text(max).transform((sent) => (hasVisibleText(sent) ? sent.replace(/[\s\p{Cc}]+/gu, ' ') : ''))
/** Truncates a text without splitting an emoji, and removes control characters for right-to-left text. */
export const truncate = (text: string, max = 200) =>
  sanitize(text)
    .slice(0, max)
    .replace(/[\uD800-\uDBFF]$/, '')
/** A text that may be truncated, such as a file name. */
export const truncated = (max = 200) => z.string().transform((sent) => truncate(sent.trim(), max))

/** Clients send numbers as text in paths and queries, and sometimes in bodies. */
const fromText = (sent: unknown) =>
  typeof sent === 'string' && /^-?\d+(\.\d+)?(e[+-]?\d+)?$/i.test(sent.trim()) ? Number(sent) : sent

export const number = z.preprocess(fromText, z.number())
/** A non-negative integer, such as a count, an index or a number of seconds. */
export const whole = (max = Number.MAX_SAFE_INTEGER) =>
  z.preprocess(fromText, z.int().min(0).max(max))
export const id = whole()
export const flag = z.boolean()
export const list = <Schema extends z.ZodType>(schema: Schema, max = 100) =>
  z.array(schema).max(max)

/** An exact amount in whole units, such as "0.1". No chain needs more than 80 digits. */
export const amount = z.union([z.string().max(100), z.number()]).transform((sent, { addIssue }) => {
  const exact = decimalText(sent) ?? ''
  if (!exact || exact.length > 80) addIssue('no amount')
  return exact
})

/** An address, hash or contract on any chain. */
export const address = text(128)

/** The number of rows per page. Invalid values become the default. */
export const pageSize = (defaultSize: number, max: number) =>
  z
    .preprocess(fromText, z.int().positive())
    .catch(defaultSize)
    .transform((rows) => Math.min(rows, max))

/** The first page is 1. */
export const pageNumber = pageSize(1, 1_000_000)
