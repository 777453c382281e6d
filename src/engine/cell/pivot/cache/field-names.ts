import type { PivotCacheField } from './cache-field'

/** Returns the wanted name, followed by the first free number from 2 if another field has it. Ignores case. */
export function uniqueFieldName(fields: readonly Pick<PivotCacheField, 'name'>[], preferredName: string): string {
  const usedNames = new Set(fields.map(({ name = '' }) => name.toUpperCase()))
  let name = preferredName
  for (let number = 2; usedNames.has(name.toUpperCase()); number++) name = `${preferredName}${number}`
  return name
}
