/**
 * Well-known contracts that users approve, by name. Exchanges have one for each version, and some
 * for each network: their official packages list the current ones.
 */
const CONTRACTS: Readonly<Record<string, string>> = {
  'Uniswap Permit2': '0x000000000022d473030f116ddee9f6b43ac78ba3',
  'Uniswap Universal Router': `
    0x3fc91a3afd70395cd496c647d5a6cc9d4b2b7fad 0x4c82d1fbfe28c977cbb58d8c7ff8fcf9f70a2cca
    0x23617e59a5925b2a4bf75d73ff6711cd0b29de85 0xab863e752bf67d8dcdd929eaae9be9dc83fb3bbb
    0x1095692a6237d83c6a72f3f5efedb9a670c49223 0x8b844f885672f333bc0042cb669255f93a4c1e6b
    0xdc264714f68d84cf29bc605589405e78bdbe7c9f 0x851116d9223fabed8e56c0e6b8ad0c31d98b3507
    0xc09255d86db563cbc11c2fcf4a0c512e160111b4 0xa51afafe0263b40edaef0df8781ea9aa03e381a3
    0x2d01411773c8c24805306e89a41f7855c3c4fe65 0x1906c1d672b88cd1b9ac7593301ca990f94eae07
    0x94b75331ae8d42c1b61065089b7d48fe14aa73b7 0x661e93cca42afacb172121ef892830ca3b70f08d
    0x6ff5693b99212da76ad316178a184ab56d299b43 0xfdf682f51fe81aa4898f0ae2163d8a55c127fbc7
    0xd6145b2d3f379919e8cdeda7b97e37c4b2ca9c40 0xbe2257d1aafbe6b73f67a9ac971c2f0b344bb3c5`,
  'Uniswap Universal Router v4': '0x66a9893cc07d91d95644aedd05d03f95e1dba8af',
  'Uniswap Universal Router (old)': '0xef1c6e67703c7bd7107eed8303fbe6ec2554bf6b',
  'Uniswap SwapRouter02': '0x68b3465833fb72a70ecdf485e0e4c7bd8665fc45',
  'Uniswap V2': '0x7a250d5630b4cf539739df2c5dacb4c659f2488d',
  'Uniswap V3': '0xe592427a0aece92de3edee1f18e0157c05861564',
  'Uniswap Positions': `
    0xc36442b4a4522e871399cd717abdd847ab11fe88 0xbd216513d74c8cf14cf4747e6aaa6420ff64ee9e
    0x3c3ea4b57a46241e54610e5f022e5c45859a1017 0xd88f38f930b7952f2db2432cb002e7abbf3dd869
    0x1ec2ebf4f37e7363fdfe3551602425af0b3ceef9 0x7b8a01b39d58278b5de7e48c8449c9f4f5170613
    0x7a4a5c919ae2541aed11041a1aeee68f1287f95b 0x03a520b32c04bf3beef7beb72e919cf822ed34f1
    0x7c5f5a4bbd8fd63184577525326123b519429bdc 0x655c406ebfa14ee2006250925e54ec43ad184f8b
    0xb74b1f14d2754acfcbbe1a221023a5cf50ab8acd`,
  '1inch Router v5': '0x1111111254eeb25477b68fb85ed929f73a960582',
  '1inch Router v6': '0x111111125421ca6dc452d289314280a0f8842a65',
  '0x Exchange Proxy': '0xdef1c0ded9bec7f1a1670819833240f027b25eff',
  'PancakeSwap V3': '0x13f4ea83d0bd40e75c8222255bc855a974568dd4',
  'PancakeSwap V2': '0x10ed43c718714eb63d5aa57b78b54704e256024e',
  'LI.FI Diamond': '0x1231deb6f5749ef6ce6943a275a1d3e7486f4eae',
  KyberSwap: '0x6131b5fae19ea4f9d964eac0408e4408b66337b5',
  Seaport: `
    0x00000000000001ad428e4906ae43d8f9852d0dd6 0x00000000000000adc04c56bf30ac9d3c0aaf14dc
    0x0000000000000068f116a894984e2db1123eb395`,
  SeaDrop: '0x00005ea00ac477b1030ce78506496e8c2de24bf5',
  'Lido stETH': '0xae7ab96520de3a18e5e111b5eaab095312d7fe84',
  'Lido wstETH': '0x7f39c581f595b53c5cb19bd0b3f8da6c935e2ca0',
  'Aave V3': `
    0x87870bca3f3fd6335c3f4ce8392d69350b4fa4e2 0x794a61358d6845594f94dc1db02a252b5b4814ad
    0xa238dd80c259a72e81d7e4664a9801593f98d1c5 0x6807dc923806fe8fd134338eabca509979a7e0cb`,
  'Aave Gateway': `
    0xd01607c3c5ecaba394d8be377a08590149325722 0x5283beced7adf6d003225c13896e536f2d4264ff
    0x5f2508cae9923b02316254026cd43d7902866725 0xa0d9c1e9e48ca30c8d8c3b5d69ff5dc1f6dffc24
    0xbc302053db3aa514a3c86b9221082f162b91ad63 0x2825ce5921538d17cc15ae00a8b24ff759c6cdae
    0x0c2c95b24529664fe55d4437d7a31175cfe6c4f7`,
  'Curve Router': `
    0x45312ea0eff7e09c83cbe249fa1d7598c4c8cd4e 0x0dcded3545d565ba3b19e683431381007245d983
    0x2191718cd32d02b8e60badffea33e4b5dd9a0a0d 0x4f37a9d177470499a2dd084621020b023fcffc1f`,
  'Curve Router (old)': '0x16c6521dff6bab339122a0fe25a9116693265353',
  'GMX Exchange Router': `
    0x1c3fa76e6e1088bce750f23a5bfcffa1efef6a41 0x8f550e53dfe96c055d5bdb267c21f268fcaf63b2`,
  'GMX Router': `
    0x7452c558d45f8afc8c83dae62c3f8a5be19c71f6 0x820f5ffc5b525cd4d88cd91acf2c28f16530cc68`,
  'Pendle Router V4': '0x888888888889758f76e7103c6cbf23abbf58f946',
  'OSDEX MarginVault': '0x18e93eb094cf2a66cabe94c8d1c1bd679523c6ef',
  PancakeSwap: `
    0x65b382653f7c31bc0af67f188122035461ec9c76 0xd9c500dff816a1da21a48a732d3498bf09dc9aeb
    0xfe6508f0015c778bdcc1fb5465ba5ebe224c9912 0x46a15b0b27311cedf172ab29e4f4766fbe7f4364
    0x31c2f6fcff4f8759b3bd5bf0e1084a055615c768`,
}

/** The same by address in lower case. */
export const KNOWN_SPENDERS: Record<string, string> = Object.fromEntries(
  Object.entries(CONTRACTS).flatMap(([name, addresses]) =>
    (addresses.match(/0x\w+/g) ?? []).map((address) => [address, name]),
  ),
)

/**
 * Gives the display name for a contract, or null if the table doesn't hold it. The table has one
 * entry for each address, so all addresses of a group return the same name. Its keys are in lower
 * case, hence the conversion: 0x000000000022D473030F116dDEE9F6B43aC78BA3 is found as 'Uniswap
 * Permit2' despite its capitals. `Object.hasOwn` keeps inherited properties out, as a plain lookup
 * of 'constructor' would return a function. The lookup takes no chain, so an address has the same
 * name on every network. It reads the built-in table, not a configuration returned by
 * `mergeConfig`.
 */
export function spenderName(address: string): string | null {
  const key = address.toLowerCase()
  return Object.hasOwn(KNOWN_SPENDERS, key) ? (KNOWN_SPENDERS[key] ?? null) : null
}
