/** Makes the value when somebody asks for the first time. For tables that no first screen needs: pages start sooner. */
export function lazy<Value>(create: () => Value): () => Value {
  let made: { readonly value: Value } | undefined
  return () => (made ??= { value: create() }).value
}
