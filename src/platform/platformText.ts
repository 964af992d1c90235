import { Platform } from 'react-native'

/** Source texts mention Face ID. On Android, payments are confirmed with the screen lock. */
const forAndroid = new Map(
  Object.entries({
    '用 Face ID 确认': '用屏幕锁确认',
    '已核对收款地址,未发现风险;签名需 Face ID。': '已核对收款地址,未发现风险;签名需验证屏幕锁。',
    '暂时无法核对收款地址,请自行确认无误;签名需 Face ID。':
      '暂时无法核对收款地址,请自行确认无误;签名需验证屏幕锁。',
    '确认后需 Face ID。请看清来源 dApp 与上述内容,授权/签名可能转移你的资产。':
      '确认后需验证屏幕锁。请看清来源 dApp 与上述内容,授权/签名可能转移你的资产。',
    '连接后,dApp 发起的每笔签名 / 交易都需你用 Face ID 确认。':
      '连接后,dApp 发起的每笔签名 / 交易都需你用屏幕锁确认。',
    '查询并撤销 ERC20 代币授权(allowance)。撤销会发起一笔 approve(0) 交易,需 Face ID 确认。':
      '查询并撤销 ERC20 代币授权(allowance)。撤销会发起一笔 approve(0) 交易,需用屏幕锁确认。',
  }),
)

type LookUp = (source: string) => string | undefined

/** Looks up a text, or its variant for Android. */
export function platformText(source: string, lookUp: LookUp): string | undefined {
  if (Platform.OS !== 'android') return lookUp(source)
  const variant = forAndroid.get(source)
  const text = (variant && lookUp(variant)) ?? lookUp(source)
  return text?.replace(/ ?[((]Face ID[))]/, '')
}
