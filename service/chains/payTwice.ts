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

/**
 * Returns the code of a contract whose constructor makes a call twice. The call data is appended to
 * it.
 */
function doubleCallCode(to: Hex, data: Hex): Hex {
  const length = numberToHex(size(data), { size: 2 })
  const call = concat(['0x6000600061', length, '0x6000600073', to, '0x5af150'])
  // Copies the call data into memory. It starts after these 9 bytes, both calls and the stop
  // instruction.
  const start = numberToHex(9 + 2 * size(call) + 1, { size: 2 })
  return concat(['0x61', length, '0x61', start, '0x600039', call, call, '0x00', data])
}

/** Transfers a token amount twice in one transaction, like a batch payment. For tests. */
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
  const data = doubleCallCode(token, call)
  // Set by hand: an estimate is too low, because the transaction also succeeds when its calls run
  // out of gas.
  return client.sendTransaction({ account, chain: null, data, gas: 400_000n })
}
