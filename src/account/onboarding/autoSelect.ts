/*
 * Chooses addresses by their balance or past use, with one usual address as the fallback for
 * Solana and for Bitcoin.
 */
import { type ImportCandidate, isBitcoin, isChoice } from './importCandidate'

/** Selects the addresses to import. `ambiguous`: the user has to choose the Solana address. */
export function autoSelect(candidates: ImportCandidate[]): {
  selected: ImportCandidate[]
  ambiguous: boolean
} {
  const isActive = ({ hasBalance, used }: ImportCandidate) => hasBalance || used

  const solana = candidates.filter(({ family }) => family === 'SOL')
  const activeSolana = solana.filter(isActive)
  // The fallback prefers `sol_0_0`, then the first one, and is undefined without Solana
  // candidates.
  const usual = solana.find(({ subtype }) => subtype === 'sol_0_0') ?? solana[0]

  const bitcoin = candidates.filter(isBitcoin)
  const activeBitcoin = bitcoin.filter(isActive)
  const segwit = bitcoin.filter(({ subtype }) => subtype === 'p2wpkh').slice(0, 1)

  // With two Solana candidates, one active is clear; none or both active is ambiguous.
  return {
    selected: [
      ...candidates.filter((candidate) => !isChoice(candidate)),
      ...(activeSolana.length > 0 ? activeSolana : usual ? [usual] : []),
      ...(activeBitcoin.length > 0 ? activeBitcoin : segwit),
    ],
    ambiguous: activeSolana.length !== 1 && solana.length > 1,
  }
}
