/*
 * Holds the English for red packet labels, with a separate singular entry for one share.
 */
import type { TranslationTable } from '../../i18n'

/**
 * {n} is the owner in "{n}'s red packet" but a count in "{n} shares".
 */
export const redpacket: TranslationTable = {
  红包: 'Red packet',
  普通红包: 'Equal shares',
  拼手气: 'Lucky draw',
  '{n}的红包': "{n}'s red packet",
  '红包 · {mode} · 1 个': 'Red packet · {mode} · 1 share',
  '红包 · {mode} · {n} 个': 'Red packet · {mode} · {n} shares',
}
