export const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1] ?? 0

export async function timed(action: () => unknown): Promise<number> {
  const start = performance.now()
  await action()
  return performance.now() - start
}

/**
 * Alternates the runs, so that other programs slow both alike. Returns the fastest of each, which
 * other programs influence least.
 */
export async function compare(
  runs: number,
  measured: () => Promise<number>,
  reference: () => Promise<number>,
) {
  const times = { measured: [] as number[], reference: [] as number[] }
  for (let run = 0; run < runs; run += 1) {
    times.measured.push(await measured())
    times.reference.push(await reference())
  }
  return { measured: Math.min(...times.measured), reference: Math.min(...times.reference) }
}
