/*
 * Translates an error of the runtime into the JSON form that Solana nodes use. A bare number is
 * looked up by position in a table of names, while an object is told apart by the members it has.
 */
import type { FailedTransactionMetadata } from 'litesvm'

/** The runtime's numbered errors, by number, as nodes name them. */
const transactionErrors = [
  'AccountInUse',
  'AccountLoadedTwice',
  'AccountNotFound',
  'ProgramAccountNotFound',
  'InsufficientFundsForFee',
  'InvalidAccountForFee',
  'AlreadyProcessed',
  'BlockhashNotFound',
  'CallChainTooDeep',
  'MissingSignatureForFee',
  'InvalidAccountIndex',
  'SignatureFailure',
  'InvalidProgramForExecution',
  'SanitizeFailure',
]
/**
 * The position is the error number, so entries can't be reordered. Numbers past the end become
 * GenericError.
 */
const instructionErrors = [
  'GenericError',
  'InvalidArgument',
  'InvalidInstructionData',
  'InvalidAccountData',
  'AccountDataTooSmall',
  'InsufficientFunds',
  'IncorrectProgramId',
  'MissingRequiredSignature',
  'AccountAlreadyInitialized',
  'UninitializedAccount',
]

export type Failure = string | { InstructionError: [number, string | { Custom: number }] } | object

/** Why the runtime declined, in the form nodes answer. */
export function failureOf(failed: FailedTransactionMetadata): Failure {
  const error = failed.err()
  if (typeof error === 'number') return transactionErrors[error] ?? 'SanitizeFailure'
  // Only instruction errors have `err`. Custom code 1 in the instruction with index 2 gives {
  // InstructionError: [2, { Custom: 1 }] }.
  if ('err' in error) {
    const reason = error.err()
    const named =
      typeof reason === 'number'
        ? (instructionErrors[reason] ?? 'GenericError')
        : 'code' in reason
          ? { Custom: reason.code }
          : 'BorshIoError'
    return { InstructionError: [error.index, named] }
  }
  return 'accountIndex' in error
    ? { InsufficientFundsForRent: { account_index: error.accountIndex } }
    : { DuplicateInstruction: error.index }
}
