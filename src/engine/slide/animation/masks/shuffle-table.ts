/**
 * Order in which bars and dots disappear. They appear in the reverse order. The table contains every number below 100
 * once. The ten entries whose indexes end in the same digit have ten different tens, so that dots spread over all rows
 * and columns.
 */
export const shuffleTable: readonly number[] = [
  89, 18, 32, 50, 33, 94, 30, 91, 52, 1, 38, 26, 54, 25, 56, 28, 3, 4, 9, 97, 16, 47, 24, 34, 0, 31, 98, 87, 46, 42, 41,
  66, 11, 88, 74, 75, 45, 60, 39, 36, 77, 53, 71, 48, 68, 63, 15, 37, 78, 64, 6, 96, 40, 76, 90, 5, 61, 58, 21, 72, 99,
  79, 93, 10, 49, 43, 20, 27, 92, 22, 67, 8, 2, 7, 12, 83, 85, 70, 69, 51, 23, 35, 65, 62, 80, 13, 73, 44, 81, 86, 57,
  82, 84, 95, 29, 55, 59, 14, 17, 19,
]
