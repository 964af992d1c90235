import type { Service } from '../../context'
import { BASE } from '../../wallet/base'
import { airdrop } from './airdrop'
import { airdropPage } from './airdropPage'
import { forReader } from './forReader'
import { invitations } from './invitations'

/** Invitations, airdrop seasons with their web page, and activities. */
export function rewards(service: Service) {
  const { app, origin } = service
  invitations(service)
  airdrop(service)
  airdropPage(service)

  // texts off: activities carry their words in both languages
  const playground = {
    id: 1,
    title: 'DApp 练习场',
    titleEn: 'DApp playground',
    description: '连接钱包、签名、转账:在本地链上放心试一遍。',
    descriptionEn: 'Connect, sign and pay: try it all on local chains.',
    imageUrl: `${origin}/banners/chains-zh.svg`,
    imageUrlEn: `${origin}/banners/chains-en.svg`,
    linkUrl: `${origin.replace('localhost', '127.0.0.1')}/dapps/sample`,
  }
  // texts on
  app.get(`${BASE}/activities`, (request) => ({ list: [forReader(request, playground)] }))
}
