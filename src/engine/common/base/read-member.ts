/** Reading what a host or a plugin sent: its shape is not checked by anybody else. */

/** The member of that name; undefined when there is none, whatever the value is. */
export function member(value: unknown, ...path: readonly string[]): unknown {
  let found = value
  for (const name of path) found = typeof found === 'object' && found ? Reflect.get(found, name) : undefined
  return found
}

export function textMember(value: unknown, ...path: readonly string[]): string | undefined {
  const found = member(value, ...path)
  return typeof found === 'string' ? found : undefined
}

export function isRecord(value: unknown): value is Readonly<Record<string, unknown>> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}
