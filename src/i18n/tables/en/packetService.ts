import type { TranslationTable } from '../../i18n'

export const packetService: TranslationTable = {
  有人领到了红包: 'Someone claimed a share',
}
