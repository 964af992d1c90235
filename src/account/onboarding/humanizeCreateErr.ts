import { humanError } from '../../ui/humanError'

const LOADING_FAILED =
  /import|dynamically imported|failed to fetch|module script|load failed|net::|network\s?error/i

/** Returns the message for a wallet that could not be created or imported. */
export function humanizeCreateErr(error: unknown, t: (text: string) => string): string {
  const message = (error as { message?: unknown } | null | undefined)?.message
  const raw = typeof message === 'string' && message ? message : String(error ?? '')
  if (LOADING_FAILED.test(raw)) return t('网络不稳导致钱包内核加载失败,请检查网络后重试。')
  return raw ? humanError(error) : t('创建失败')
}
