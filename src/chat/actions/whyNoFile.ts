import { translate, useI18n } from '../../i18n/i18n'
import { DownloadError } from '../../platform/DownloadError'
import { humanError } from '../../ui/humanError'

/** Why a file could not be fetched or kept, in one sentence. */
export function whyNoFile(error: unknown): string {
  if (!(error instanceof DownloadError)) return humanError(error)
  return `${translate(useI18n.getState().lang, '下载失败')} (${error.status})`
}
