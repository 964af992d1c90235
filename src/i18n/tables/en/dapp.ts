import type { TranslationTable } from '../../i18n'

export const dapp: TranslationTable = {
  授权: 'Approve',
  授权管理: 'Approvals',
  '前往 ': 'Go to ',
}
