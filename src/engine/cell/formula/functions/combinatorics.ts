/**
 * Numbers of combinations and permutations. Except for `factorial`, arguments are whole and not negative. Results that
 * are too large for a number are Infinity.
 */

/** Largest number with a finite factorial. */
const largestFactorial = 170
const factorials = [1]
for (let n = 1; n <= largestFactorial; n++) factorials.push(factorials[n - 1]! * n)

/** Returns the factorial of `n`, which is rounded down first, or NaN if `n` is negative. */
export function factorial(n: number): number {
  if (!(n >= 0)) return NaN
  return factorials[Math.floor(n)] ?? Infinity
}

/** Returns the number of ways to choose `k` out of `n` things, regardless of their order. */
export function binomialCoefficient(n: number, k: number): number {
  const chosen = Math.min(k, n - k)
  if (!(chosen >= 0)) return 0
  let result = 1
  // The loop ends soon or reaches Infinity, because each step at least doubles the result.
  for (let i = 1; i <= chosen && result < Infinity; i++) {
    const next = result * (n - chosen + i)
    result = next <= Number.MAX_SAFE_INTEGER ? next / i : result * ((n - chosen + i) / i)
  }
  return result < Number.MAX_SAFE_INTEGER ? Math.round(result) : result
}

/** Returns the number of ways to choose `k` out of `n` things, counting each order separately. */
export function permutationCount(n: number, k: number): number {
  if (k > n) return 0
  let result = 1
  for (let i = 0; i < k && result < Infinity; i++) result *= n - i
  return result
}

/** Returns ln n!, even if n! is too large for a number. */
export function logFactorial(n: number): number {
  if (n <= largestFactorial) return Math.log(factorial(n))
  const square = n * n
  const rest = (1 / 12 - (1 / 360 - 1 / (1260 * square)) / square) / n
  return (n + 0.5) * Math.log(n) - n + 0.5 * Math.log(2 * Math.PI) + rest
}
