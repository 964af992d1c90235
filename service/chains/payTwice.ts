import {
  type Account,
  concat,
  encodeFunctionData,
  erc20Abi,
  getContractAddress,
  type Hex,
  numberToHex,
  publicActions,
  size,
  slice,
  type WalletClient,
} from 'viem'

/** Puts call data into memory, 32 bytes at a time, and calls a contract with it. */
function codeOfCall(to: Hex, data: Hex): Hex {
  const words = Array.from({ length: Math.ceil(size(data) / 32) }, (_, index): Hex => {
    const word = slice(data, index * 32, Math.min(size(data), (index + 1) * 32))
    const padded = concat([word, `0x${'00'.repeat(32 - size(word))}`])
    return concat(['0x7f', padded, '0x61', numberToHex(index * 32, { size: 2 }), '0x52'])
  })
  const length = numberToHex(size(data), { size: 2 })
  return concat([...words, '0x6000600061', length, '0x6000600073', to, '0x5af150'])
}

/** Pays an amount of a token twice in one transaction, as wallets do that pay many at once. For tests. */
export async function payTwice(
  wallet: WalletClient,
  { token, to, units }: { token: Hex; to: Hex; units: bigint },
): Promise<Hex> {
  const client = wallet.extend(publicActions)
  const account = wallet.account as Account
  const nonce = await client.getTransactionCount({ address: account.address })
  const payer = getContractAddress({ from: account.address, nonce: BigInt(nonce + 1) })
  const approval = { functionName: 'approve', args: [payer, 2n * units] } as const
  const hash = await client.writeContract({
    ...approval,
    abi: erc20Abi,
    address: token,
    account,
    chain: null,
  })
  await client.waitForTransactionReceipt({ hash })
  const args = [account.address, to, units] as const
  const call = codeOfCall(
    token,
    encodeFunctionData({ abi: erc20Abi, functionName: 'transferFrom', args }),
  )
  const data = concat([call, call])
  // An estimate finds what the whole needs, although its calls fail for want of gas.
  return client.sendTransaction({ account, chain: null, data, gas: 400_000n })
}
