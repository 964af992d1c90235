import type { FastifyRequest } from 'fastify'

/**
 * An item with fields such as `title` and `titleEn`. The app shows the first to readers of every
 * language but English, so it holds Chinese only for those who asked in Chinese.
 */
export function forReader<Item extends object>(request: FastifyRequest, item: Item): Item {
  if (request.headers['accept-language']?.startsWith('zh')) return item
  const english = Object.entries(item)
    .filter(([field]) => field.endsWith('En'))
    .map(([field, text]) => [field.slice(0, -2), text])
  return { ...item, ...Object.fromEntries(english) }
}
