/*
 * Sets up the invitation and airdrop routes, and answers the list of activities with one entry,
 * the DApp playground, in the reader's language.
 */
import type { Service } from '../../context'
import { inBothFields, inLanguage, readerLanguage } from '../../language'
import { BASE } from '../../wallet/base'
import { airdrop } from './airdrop'
import { airdropPage } from './airdropPage'
import { invitations } from './invitations'

/** Invitations, airdrop seasons with their web page, and activities. */
export function rewards(service: Service) {
  const { app, origin } = service
  // Invitations come first because they create the `invitees` table, from which the airdrop counts
  // points.
  invitations(service)
  airdrop(service)
  airdropPage(service)

  app.get(`${BASE}/activities`, ({ headers }) => {
    const lang = readerLanguage(headers)
    const playground = {
      id: 1,
      ...inBothFields('title', lang, (lang) => inLanguage('DApp 练习场', lang)),
      ...inBothFields('description', lang, (lang) =>
        inLanguage('连接钱包、签名、转账:在本地链上放心试一遍。', lang),
      ),
      ...inBothFields('imageUrl', lang, (lang) => `${origin}/banners/chains-${lang}.svg`),
      linkUrl: `${origin.replace('localhost', '127.0.0.1')}/dapps/sample`,
    }
    return { list: [playground] }
  })
}
