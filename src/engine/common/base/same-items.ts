/** Whether two lists contain the same items in the same order. */
export function hasSameItems<Item>(one: ArrayLike<Item>, other: ArrayLike<Item>): boolean {
  if (one === other) return true
  if (one.length !== other.length) return false
  for (let i = 0; i < one.length; i++) if (one[i] !== other[i]) return false
  return true
}
