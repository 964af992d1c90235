/** The tokens that stand for a deposit at Aave V3, by chain and by what was deposited. */
export const AAVE_RESERVES: Readonly<Record<string, Record<string, string>>> = {
  ETH: {
    USDC: '0x98C23E9d8f34FEFb1B7BD6a91B7FF122F4e16F5c',
    USDT: '0x23878914EFE38d27C4D67Ab83ed1b93A74D4086a',
    DAI: '0x018008bfb33d285247A21d44E50697654f754e63',
    USDe: '0x4F5923Fc5FD4a93352581b38B7cD26943012DECF',
    GHO: '0x00907f9921424583e7ffBfEdf84F92B7B2Be4977',
    sUSDe: '0x4579a27aF00A62C0EB156349f31B345c08386419',
  },
  BASE: {
    USDC: '0x4e65fE4DbA92790696d040ac24Aa414708F5c0AB',
    USDbC: '0x0a1d576f3eFeF75b330424287a95A366e8281D54',
    GHO: '0x067ae75628177FD257c2B1e500993e1a0baBcBd1',
  },
  BSC: {
    USDC: '0x00901a076785e0906d1028c7d6372d247bec7d61',
    USDT: '0xa9251ca9DE909CB71783723713B21E4233fbf1B1',
    FDUSD: '0x75bd1A659bdC62e4C313950d44A2416faB43E785',
  },
}

/** What was deposited, by the address of such a token in lower case. */
export const ATOKEN_INDEX: ReadonlyMap<string, string> = new Map(
  Object.values(AAVE_RESERVES)
    .flatMap(Object.entries<string>)
    .map(([symbol, token]) => [token.toLowerCase(), symbol]),
)
