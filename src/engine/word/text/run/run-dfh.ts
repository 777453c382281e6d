/** Numbers of the changes of text runs and of the class of runs, from 3,000 to 3,999. See `ZylDFH`. */
export const RunDFH = {
  Run: 3000,

  AddItems: 3001,
  RemoveItems: 3002,
  SplitBegin: 3003,
  SplitEnd: 3004,
  ReviewType: 3005,
  Move: 3006,

  /** First number for the formatting of a run. See `recordedRunProps`. */
  Props: 3100,
  /** First number for the formatting of a paragraph mark. See `recordedRunProps`. */
  MarkProps: 3200,
} as const
