import type { PivotCacheField } from './cache-field'

/** The name, or with the first free number from 2 on. Names that differ in case alone are the same. */
export function uniqueFieldName(fields: readonly Pick<PivotCacheField, 'name'>[], wanted: string): string {
  const taken = new Set(fields.map(({ name = '' }) => name.toUpperCase()))
  let name = wanted
  for (let number = 2; taken.has(name.toUpperCase()); number++) name = `${wanted}${number}`
  return name
}
