/** Lists that the interface offers. The values are parameters of `setList`. */
export const listPresets = {
  bullets: ['•', 'o', '▪', '–', '✓', '➢', '♦'],
  numbers: ['1.', '1)', 'I.', 'A.', 'a)', 'a.', 'i.'],
  levels: ['1.1.', 'Chapter'],
} as const
