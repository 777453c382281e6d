/** What the screens offer, as `setList` takes it. */
export const listPresets = {
  bullets: ['•', 'o', '▪', '–', '✓', '➢', '♦'],
  numbers: ['1.', '1)', 'I.', 'A.', 'a)', 'a.', 'i.'],
  levels: ['1.1.', 'Chapter'],
} as const
