/**
 * The arithmetic of margin trading. Money is whole millionths of a USDC, a quantity whole
 * millionths of the asset ("lots"), so that lots times a price in USDC is money again.
 */
export const UNIT = 1_000_000
export const inWhole = (units: number) => units / UNIT

/** Lots and cost are negative for a short position. */
export type Position = {
  lots: number
  /** What the lots were bought (or, negative, sold) for. */
  cost: number
  /** Of the whole: each part keeps the margin with which it was opened. */
  leverage: number
}

const worth = (lots: number, price: number) => Math.round(lots * price)

/** What a trade makes of a position; `lots` is negative for a sale. */
export function applyTrade(
  before: Position | null,
  lots: number,
  price: number,
  leverage: number,
): { position: Position | null; realised: number } {
  const added = { lots, cost: worth(lots, price), leverage }
  if (!before) return { position: added, realised: 0 }
  if (before.lots > 0 === lots > 0) {
    const cost = before.cost + added.cost
    const margin = before.cost / before.leverage + added.cost / leverage
    // Crumbs cost nothing.
    const position = { lots: before.lots + lots, cost, leverage: cost / margin || leverage }
    return { position, realised: 0 }
  }
  if (Math.abs(lots) > Math.abs(before.lots)) {
    const rest = lots + before.lots
    return {
      position: { lots: rest, cost: worth(rest, price), leverage },
      realised: worth(before.lots, price) - before.cost,
    }
  }
  const left = before.lots + lots
  // The last part takes what rounding left, so that nothing is lost over several parts.
  const costLeft = Math.round((before.cost * left) / before.lots)
  return {
    position: left === 0 ? null : { ...before, lots: left, cost: costLeft },
    realised: worth(-lots, price) - (before.cost - costLeft),
  }
}

export type Held = { position: Position; mark: number; maxLeverage: number }

export const profitOf = ({ position, mark }: Held) => worth(position.lots, mark) - position.cost
export const marginOf = ({ cost, leverage }: Position) => Math.ceil(Math.abs(cost) / leverage)

/** Half of what opening at the highest leverage takes. */
const maintenanceShare = (maxLeverage: number) => 1 / (2 * maxLeverage)
export const maintenanceOf = ({ position, mark, maxLeverage }: Held) =>
  Math.ceil(Math.abs(position.lots) * mark * maintenanceShare(maxLeverage))

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0)

/** All positions of an account share its money. `reserved` is held back for open orders. */
export function standing(
  { balance, bonus }: { balance: number; bonus: number },
  held: Held[],
  reserved: number,
) {
  const unrealised = sum(held.map(profitOf))
  const equity = balance + unrealised
  const used = sum(held.map(({ position }) => marginOf(position))) + reserved
  return {
    unrealised,
    equity,
    maintenance: sum(held.map(maintenanceOf)),
    /** Negative when losses have eaten into the margin. */
    free: equity - used,
    /** Neither trial funds nor a profit that exists on paper only. */
    withdrawable: Math.max(0, Math.min(balance - bonus, Math.min(balance, equity) - used)),
  }
}

/** The mark at which the account's money no longer carries this position; null when there is none. */
export function liquidationPrice(
  held: Held,
  { equity, maintenance }: { equity: number; maintenance: number },
): number | null {
  const { position, mark, maxLeverage } = held
  const spare = equity - (maintenance - maintenanceOf(held))
  const { lots } = position
  const price = (lots * mark - spare) / (lots - Math.abs(lots) * maintenanceShare(maxLeverage))
  return price > 0 ? Number(price.toPrecision(6)) : null
}
