/*
 * Builds real transactions with Solana's library and checks that the app's own parser finds the
 * same signers in the serialized bytes. Both message formats are covered, because the versioned
 * one has an extra prefix byte. Truncated and foreign data must throw rather than give a wrong
 * list.
 */
import {
  address,
  appendTransactionMessageInstruction,
  compileTransaction,
  createTransactionMessage,
  getBase64EncodedWireTransaction,
  setTransactionMessageFeePayer,
  setTransactionMessageLifetimeUsingBlockhash,
} from '@solana/kit'
import { expect, test } from 'vitest'
import { solanaSigners } from './solanaSigners'

const PAYER = address('7v91N7iZ9mNicL8WfG6cgSCKyRXydQjLh6UYBWwm6y1Q')
const OTHER = address('9WzDXwBbmkg8ZTbNMqUxvQRAyrZzDsGYdLVL9zYtAWWM')
const PROGRAM = address('11111111111111111111111111111111')

test.each(['legacy', 0] as const)('reads the signers of a transaction of version %s', (version) => {
  const empty = setTransactionMessageLifetimeUsingBlockhash(
    { blockhash: PROGRAM as never, lastValidBlockHeight: 1n },
    setTransactionMessageFeePayer(PAYER, createTransactionMessage({ version })),
  )
  // Role 2 is a read-only signer, so this account must sign although it doesn't pay.
  const accounts = [{ address: OTHER, role: 2 }]
  const message = appendTransactionMessageInstruction({ programAddress: PROGRAM, accounts }, empty)
  const wire = getBase64EncodedWireTransaction(compileTransaction(message))
  // The fee payer comes first. The program is also among the accounts but doesn't sign.
  expect(solanaSigners(wire)).toEqual([PAYER, OTHER])
  // 120 characters hold 90 bytes, which end within the two signatures of 64 bytes each.
  expect(() => solanaSigners(wire.slice(0, 120))).toThrow()
})

// "AQID" is valid Base64 for the bytes 1, 2 and 3: it announces one signature but ends before the
// message.
test.each(['', 'AQID', 'no base64!'])('rejects %j', (text) => {
  expect(() => solanaSigners(text)).toThrow()
})
