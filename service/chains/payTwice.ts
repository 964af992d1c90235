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
  type WalletClient,
} from 'viem'

/** The code of a contract that makes a call twice as it is created: the call's data lie behind it. */
function codeOfTwoCalls(to: Hex, data: Hex): Hex {
  const length = numberToHex(size(data), { size: 2 })
  const call = concat(['0x6000600061', length, '0x6000600073', to, '0x5af150'])
  // First the data are copied into memory, from behind these 9 bytes, both calls and the stop.
  const start = numberToHex(9 + 2 * size(call) + 1, { size: 2 })
  return concat(['0x61', length, '0x61', start, '0x600039', call, call, '0x00', data])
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
  const call = encodeFunctionData({ abi: erc20Abi, functionName: 'transferFrom', args })
  const data = codeOfTwoCalls(token, call)
  // An estimate finds what the whole needs, although its calls fail for want of gas.
  return client.sendTransaction({ account, chain: null, data, gas: 400_000n })
}
