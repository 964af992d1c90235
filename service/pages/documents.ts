/*
 * Renders the four fixed texts of the service, in Chinese or English, as complete HTML pages. A
 * name and a language select one entry of the table, its paragraphs become the body, and plainPage
 * adds the frame, the heading and the styles. The result depends on nothing but the two arguments,
 * so equal calls give equal pages.
 */
import { plainPage } from './plainPage'

/**
 * Both fields are inserted into the page as HTML source. A text that needs a literal ampersand or
 * angle bracket must therefore contain the entity for it.
 */
type Document = { title: string; paragraphs: string[] }

// texts off: the documents are written in both languages
const documents: Record<
  'terms' | 'privacy' | 'intro' | 'download',
  Record<'zh' | 'en', Document>
> = {
  terms: {
    zh: {
      title: '服务条款',
      paragraphs: [
        '这是在你自己电脑上运行的 Zelvian。这里的资金来自本机的测试链,没有真实价值,也不能转到真实的链上。',
        'Zelvian 是非托管钱包。你的密钥只有你能使用,恢复码丢失后无人能够找回,请妥善保管。',
        '链上转账一经确认便无法撤销,发送前请核对收款地址和金额。',
      ],
    },
    en: {
      title: 'Terms of Service',
      paragraphs: [
        'This is Zelvian running on your own computer. Its money comes from test chains on this machine. It has no real value and cannot leave for a real chain.',
        'Zelvian is a non-custodial wallet. Only you can use your keys, and nobody can restore a lost recovery code. Keep it safe.',
        'A confirmed transfer cannot be undone. Check the recipient and the amount before you send.',
      ],
    },
  },
  privacy: {
    zh: {
      title: '隐私政策',
      paragraphs: [
        '你的邮箱、钱包地址、联系人和交易记录保存在本机的数据文件夹里,不会离开这台电脑。',
        '服务端只保存你密钥的一部分,单独一部分无法签名。私钥和助记词从不发送给服务端。',
        '删除账号会删除服务端保存的账户数据。只有 MPC 钱包的密钥分片和地址会再保留 30 天,让你还能用恢复码找回它们。',
      ],
    },
    en: {
      title: 'Privacy Policy',
      paragraphs: [
        'Your email address, wallet addresses, contacts and transaction records are kept in the data folder on this machine and never leave it.',
        'The service holds only one part of your key, which cannot sign alone. Private keys and recovery phrases are never sent to it.',
        'Deleting your account removes what the service keeps about it. Only the key parts and addresses of MPC wallets stay for 30 days, so that your recovery code can still bring them back.',
      ],
    },
  },
  intro: {
    zh: {
      title: '关于 Zelvian',
      paragraphs: ['一个账户管理多条链上的资产:收款、转账、兑换,还有聊天、动态和直播。'],
    },
    en: {
      title: 'About Zelvian',
      paragraphs: [
        'One account for your assets on many chains: receive, send and swap, with chat, a feed and live rooms beside them.',
      ],
    },
  },
  download: {
    zh: { title: '下载', paragraphs: ['本机服务不提供安装包。请用源代码构建手机应用。'] },
    en: {
      title: 'Download',
      paragraphs: ['This local service offers no packages. Build the phone app from its source.'],
    },
  },
}
// texts on

export function documentPage(name: keyof typeof documents, lang: 'zh' | 'en'): string {
  // The type of the table demands each name in both languages, so the lookup finds an entry for
  // all arguments that type-check. A new document without one of its translations doesn't compile.
  const { title, paragraphs } = documents[name][lang]
  const body = paragraphs.map((paragraph) => `<p>${paragraph}</p>`).join('\n')
  // The language also ends up in the lang attribute of the page, so it must be the one the
  // paragraphs were taken from.
  return plainPage(lang, title, body)
}
