/** Contracts that many approve, by address in lower case. */
export const KNOWN_SPENDERS: Record<string, string> = {
  '0x000000000022d473030f116ddee9f6b43ac78ba3': 'Uniswap Permit2',
  '0x3fc91a3afd70395cd496c647d5a6cc9d4b2b7fad': 'Uniswap Universal Router',
  '0x66a9893cc07d91d95644aedd05d03f95e1dba8af': 'Uniswap Universal Router v4',
  '0xef1c6e67703c7bd7107eed8303fbe6ec2554bf6b': 'Uniswap Universal Router (old)',
  '0x68b3465833fb72a70ecdf485e0e4c7bd8665fc45': 'Uniswap SwapRouter02',
  '0x7a250d5630b4cf539739df2c5dacb4c659f2488d': 'Uniswap V2',
  '0xe592427a0aece92de3edee1f18e0157c05861564': 'Uniswap V3',
  '0x1111111254eeb25477b68fb85ed929f73a960582': '1inch Router v5',
  '0x111111125421ca6dc452d289314280a0f8842a65': '1inch Router v6',
  '0xdef1c0ded9bec7f1a1670819833240f027b25eff': '0x Exchange Proxy',
  '0x13f4ea83d0bd40e75c8222255bc855a974568dd4': 'PancakeSwap V3',
  '0x10ed43c718714eb63d5aa57b78b54704e256024e': 'PancakeSwap V2',
  '0x1231deb6f5749ef6ce6943a275a1d3e7486f4eae': 'LI.FI Diamond',
  '0x6131b5fae19ea4f9d964eac0408e4408b66337b5': 'KyberSwap',
  '0xae7ab96520de3a18e5e111b5eaab095312d7fe84': 'Lido stETH',
  '0x7f39c581f595b53c5cb19bd0b3f8da6c935e2ca0': 'Lido wstETH',
  '0x87870bca3f3fd6335c3f4ce8392d69350b4fa4e2': 'Aave V3',
  '0x794a61358d6845594f94dc1db02a252b5b4814ad': 'Aave V3',
  '0xa238dd80c259a72e81d7e4664a9801593f98d1c5': 'Aave V3',
  '0x6807dc923806fe8fd134338eabca509979a7e0cb': 'Aave V3',
  '0xd01607c3c5ecaba394d8be377a08590149325722': 'Aave Gateway',
  '0x5283beced7adf6d003225c13896e536f2d4264ff': 'Aave Gateway',
  '0x5f2508cae9923b02316254026cd43d7902866725': 'Aave Gateway',
  '0xa0d9c1e9e48ca30c8d8c3b5d69ff5dc1f6dffc24': 'Aave Gateway',
  '0xbc302053db3aa514a3c86b9221082f162b91ad63': 'Aave Gateway',
  '0x2825ce5921538d17cc15ae00a8b24ff759c6cdae': 'Aave Gateway',
  '0x0c2c95b24529664fe55d4437d7a31175cfe6c4f7': 'Aave Gateway',
  '0x45312ea0eff7e09c83cbe249fa1d7598c4c8cd4e': 'Curve Router',
  '0x16c6521dff6bab339122a0fe25a9116693265353': 'Curve Router (old)',
  '0x1c3fa76e6e1088bce750f23a5bfcffa1efef6a41': 'GMX Exchange Router',
  '0x7452c558d45f8afc8c83dae62c3f8a5be19c71f6': 'GMX Router',
  '0x888888888889758f76e7103c6cbf23abbf58f946': 'Pendle Router V4',
  '0x18e93eb094cf2a66cabe94c8d1c1bd679523c6ef': 'OSDEX MarginVault',
}

export function spenderName(address: string): string | null {
  const key = address.toLowerCase()
  return Object.hasOwn(KNOWN_SPENDERS, key) ? (KNOWN_SPENDERS[key] ?? null) : null
}
