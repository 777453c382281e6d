/** The numbers from 3,000 to 3,999: changes of text runs, and the class of their objects (see `ZylDFH`). */
export const RunDFH = {
  Run: 3000,

  AddItems: 3001,
  RemoveItems: 3002,
  SplitBegin: 3003,
  SplitEnd: 3004,
  ReviewType: 3005,
  Move: 3006,

  /** The first of the numbers of a run's formatting, and of that of a paragraph's mark (see `recordedRunProps`). */
  Props: 3100,
  MarkProps: 3200,
} as const
