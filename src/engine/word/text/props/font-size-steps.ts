/** Font sizes, in points, that the buttons for larger and smaller text go through. */
const steps = [8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72] as const
const smallestStep = 8
const largestStep = 72
const largestSize = 300

/** Returns the next larger or smaller font size, in points. */
export function stepFontSize(increase: boolean, size: number): number {
  return increase ? largerSize(size) : smallerSize(size)
}

/** Returns the next larger size. Sizes from `largestSize` on stay the same. */
function largerSize(size: number): number {
  if (size >= largestStep) return Math.max(size, Math.min(10 * Math.floor(size / 10) + 10, largestSize))
  if (size < smallestStep) return size >= smallestStep - 1 ? smallestStep : Math.floor(size) + 1
  return steps.find(step => step > size) ?? largestStep
}

function smallerSize(size: number): number {
  if (size <= smallestStep) return Math.max(Math.floor(size) - 1, 1)
  if (size > largestStep) return Math.max(10 * Math.ceil(size / 10) - 10, largestStep)
  return steps.findLast(step => step < size) ?? smallestStep
}
