/**
 * Supplies English for the built-in DApp browser: its menu, tabs, risk notice and the prompt to
 * update an outdated web component, keyed by the Chinese source text. Keys with spaces or
 * punctuation need quotes, while plain Chinese words are valid property names without them. The
 * {site} slot must survive translation: for example.com the prompt reads "example.com wants to
 * open this link".
 */
export const dapp: Record<string, string> = {
  授权: 'Approve',
  授权管理: 'Approvals',

  '打开 DApp': 'Open DApp',
  风险提示: 'Risk notice',
  '这是第三方 DApp,Vexley 不对其内容与安全负责。在 DApp 内的「授权(approve)」与「签名」可能转移你的资产,请务必确认网址来源可信、看清每一笔交易内容再确认。':
    "This is a third-party DApp, and Vexley isn't responsible for it. Approvals and signatures can move your money. Only use sites you trust, and read every transaction before you confirm.",
  继续打开: 'Open anyway',
  'AI 助手': 'AI assistant',
  '搜索 / 输入网址': 'Search or enter an address',
  新标签: 'New tab',

  刷新: 'Reload',
  断开连接: 'Disconnect',
  复制链接: 'Copy link',
  外部打开: 'Open in browser',
  '{site} 想打开这个链接': '{site} wants to open this link',
  翻译页面: 'Translate page',
  标签: 'Tabs',
  打开的页面: 'Open pages',
  该链暂未开放: "This chain isn't available yet",

  系统组件版本过低: 'Your phone needs an update',
  '你手机的「Android System WebView」版本较旧,部分页面可能显示不全。请在应用商店更新「Android System WebView」和「Chrome」后重试。':
    'Android System WebView on your phone is out of date, so parts of some pages may be missing. Update Android System WebView and Chrome in the app store, then try again.',
  去更新: 'Update',

  试试网站能向钱包提出的每种请求: 'Try every request a site can make',
}
