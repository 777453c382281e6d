/**
 * Returns a function that creates the value on its first call and then keeps it. Used for tables that the first screen
 * doesn't need, so that pages start sooner.
 */
export function lazy<Value>(create: () => Value): () => Value {
  let created: { readonly value: Value } | undefined
  return () => (created ??= { value: create() }).value
}
