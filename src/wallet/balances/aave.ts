/**
 * Turns compact text tables into deposit records and indexes them by aToken address.
 * `fetchBalances` looks up a holding's lower-case contract there; a match is shown under the
 * deposited asset's symbol, as a "defi" row worth 0 in the total. Decimals belong to a chain's
 * contract, not to the symbol: USDC has 6 on ETH and 18 on BSC.
 */
type Reserve = { symbol: string; decimals: number; asset: string; aToken: string }

/** Parses lines of symbol, decimals, contract and aToken contract. */
const reserves = (lines: string): Reserve[] =>
  lines
    .trim()
    .split('\n')
    .map((line) => {
      // Fields must be separated by exactly one space, because a second one yields an empty field
      // and shifts the rest. The defaults only satisfy the types for short lines; such a line
      // isn't rejected.
      const [symbol = '', decimals, asset = '', aToken = ''] = line.trim().split(' ')
      // A missing or misspelt number becomes NaN here without an error.
      return { symbol, decimals: Number(decimals), asset, aToken }
    })

/** The Aave V3 deposits that the app recognises, by chain. */
export const AAVE_RESERVES: Readonly<Record<string, readonly Reserve[]>> = {
  ETH: reserves(`
    USDC 6 0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48 0x98C23E9d8f34FEFb1B7BD6a91B7FF122F4e16F5c
    USDT 6 0xdAC17F958D2ee523a2206206994597C13D831ec7 0x23878914EFE38d27C4D67Ab83ed1b93A74D4086a
    DAI 18 0x6B175474E89094C44Da98b954EedeAC495271d0F 0x018008bfb33d285247A21d44E50697654f754e63
    USDe 18 0x4c9EDD5852cd905f086C759E8383e09bff1E68B3 0x4F5923Fc5FD4a93352581b38B7cD26943012DECF
    GHO 18 0x40D16FC0246aD3160Ccc09B8D0D3A2cD28aE6C2f 0x00907f9921424583e7ffBfEdf84F92B7B2Be4977
    sUSDe 18 0x9D39A5DE30e57443BfF2A8307A4256c8797A3497 0x4579a27aF00A62C0EB156349f31B345c08386419
  `),
  BASE: reserves(`
    USDC 6 0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913 0x4e65fE4DbA92790696d040ac24Aa414708F5c0AB
    USDbC 6 0xd9aAEc86B65D86f6A7B5B1b0c42FFA531710b6CA 0x0a1d576f3eFeF75b330424287a95A366e8281D54
    GHO 18 0x6Bb7a212910682DCFdbd5BCBb3e28FB4E8da10Ee 0x067ae75628177FD257c2B1e500993e1a0baBcBd1
  `),
  BSC: reserves(`
    USDC 18 0x8AC76a51cc950d9822D68b83fE1Ad97B32Cd580d 0x00901a076785e0906d1028c7d6372d247bec7d61
    USDT 18 0x55d398326f99059fF775485246999027B3197955 0xa9251ca9DE909CB71783723713B21E4233fbf1B1
    FDUSD 18 0xc5f0f7b66764F6ec8C8Dff7BA683102295E16409 0x75bd1A659bdC62e4C313950d44A2416faB43E785
  `),
}

/** The deposited asset, by the aToken's address in lower case. */
export const ATOKEN_INDEX: ReadonlyMap<string, Omit<Reserve, 'aToken'> & { chain: string }> =
  new Map(
    Object.entries(AAVE_RESERVES).flatMap(([chain, list]) =>
      list.map(({ aToken, ...deposit }) => [aToken.toLowerCase(), { chain, ...deposit }]),
    ),
  )
