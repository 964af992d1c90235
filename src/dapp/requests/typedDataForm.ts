type Types = Record<string, { name: string; type: string }[]>

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const isHex = (value: unknown, bytes?: number) =>
  typeof value === 'string' &&
  /^0x([0-9a-f]{2})*$/i.test(value) &&
  (bytes === undefined || value.length === 2 + 2 * bytes)

function isInteger(value: unknown, type: string): boolean {
  const [, sign, bits = '256'] = /^(u?)int(\d*)$/.exec(type) ?? []
  if (typeof value !== 'string' && typeof value !== 'number') return false
  try {
    const number = BigInt(value)
    const size = BigInt(bits || 256)
    return sign
      ? number >= 0n && number < 2n ** size
      : number >= -(2n ** (size - 1n)) && number < 2n ** (size - 1n)
  } catch {
    return false
  }
}

/** Whether a value is valid for a type. */
function isValidValue(value: unknown, type: string, types: Types): boolean {
  const [, entryType, length] = /^(.+)\[(\d*)\]$/.exec(type) ?? []
  if (entryType) {
    if (!Array.isArray(value) || (length && value.length !== Number(length))) return false
    return value.every((entry) => isValidValue(entry, entryType, types))
  }
  const fields = Object.hasOwn(types, type) ? types[type] : undefined
  if (fields) {
    if (!isRecord(value)) return false
    return fields.every((field) => isValidValue(value[field.name], field.type, types))
  }
  if (type === 'address') return isHex(value, 20)
  if (type === 'bool') return typeof value === 'boolean'
  if (type === 'string') return typeof value === 'string'
  if (type === 'bytes') return isHex(value)
  if (/^bytes\d+$/.test(type)) return isHex(value, Number(type.slice(5)))
  return /^u?int\d*$/.test(type) && isInteger(value, type)
}

/** Whether a name contains no characters of the type encoding. */
const isPlainName = (text: unknown) => typeof text === 'string' && !/[(),]/.test(text)

/**
 * Validates the fields of a type. Types are signed as one string, "Name(type name,type name)". A
 * name that contains such characters, a list type with them, or a repeated field could hide that
 * the signature is a permit.
 */
function areValidFields(fields: unknown): boolean {
  if (!Array.isArray(fields)) return false
  const names = new Set(fields.map((field) => field?.name))
  return (
    names.size === fields.length &&
    fields.every(({ name, type }) => isPlainName(name) && isPlainName(type))
  )
}

/**
 * Whether typed data are valid and can be displayed as they are signed. Others are rejected without
 * a sheet.
 */
export function isSignable(text: string): boolean {
  try {
    const { types, primaryType, domain, message } = JSON.parse(text)
    if (!isRecord(types) || (domain !== undefined && !isRecord(domain))) return false
    if (!Object.values(types).every(areValidFields) || !Object.hasOwn(types, primaryType))
      return false
    if (Object.keys(types).some((name) => /[(),\s]/.test(name))) return false
    const known = types as Types
    return (
      (primaryType === 'EIP712Domain' || isValidValue(message, primaryType, known)) &&
      (!known.EIP712Domain || isValidValue(domain ?? {}, 'EIP712Domain', known))
    )
  } catch {
    return false // invalid JSON, or recursive types
  }
}

export type NamedValue = { type: string; name: string; value: unknown }

const FIXED_SIZE_TYPE =
  /^(address|bool|bytes([1-9]|[12]\d|3[0-2])|u?int(8|16|24|32|40|48|56|64|72|80|88|96|1\d\d|2[0-4]\d|25[0-6])?)$/

/**
 * Whether a list in the oldest format can be displayed as it is signed. All texts are signed as one
 * string, so with two of them, a site could later move characters from one to the other.
 */
export function isSignableList(list: unknown[]): list is NamedValue[] {
  const isValid = list.every(
    (entry) =>
      isRecord(entry) &&
      typeof entry.name === 'string' &&
      typeof entry.type === 'string' &&
      (FIXED_SIZE_TYPE.test(entry.type) || entry.type === 'string' || entry.type === 'bytes') &&
      isValidValue(entry.value, entry.type, {}),
  )
  const hasVariableSize = (entry: unknown) => !FIXED_SIZE_TYPE.test(String(Object(entry).type))
  return isValid && list.length > 0 && list.filter(hasVariableSize).length < 2
}
