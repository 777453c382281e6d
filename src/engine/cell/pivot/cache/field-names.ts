import type { PivotCacheField } from './cache-field'

/** Returns the wanted name, followed by the first free number from 2 if another field has it. Ignores case. */
export function uniqueFieldName(fields: readonly Pick<PivotCacheField, 'name'>[], wanted: string): string {
  const taken = new Set(fields.map(({ name = '' }) => name.toUpperCase()))
  let name = wanted
  for (let number = 2; taken.has(name.toUpperCase()); number++) name = `${wanted}${number}`
  return name
}
