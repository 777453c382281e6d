/** Numbers from 4,000 to 4,999 for changes of paragraphs, and for the class of their objects (see `ZylDFH`). */
export const ParagraphDFH = {
  Paragraph: 4000,

  AddItems: 4001,
  RemoveItems: 4002,
  SectPr: 4003,
  PresentationLevel: 4004,

  /** A change of all paragraph formatting at once. */
  Pr: 4010,
  ContextualSpacing: 4011,
  Ind: 4012,
  Jc: 4013,
  KeepLines: 4014,
  KeepNext: 4015,
  PageBreakBefore: 4016,
  Spacing: 4017,
  Shd: 4018,
  Brd: 4019,
  WidowControl: 4020,
  Tabs: 4021,
  NumPr: 4022,
  PStyle: 4023,
  FramePr: 4024,
  OutlineLevel: 4025,
  DefaultRunPr: 4026,
  Bullet: 4027,
  Lvl: 4028,
  Bidi: 4029,
  PrChange: 4030,

  IndLeft: 4040,
  IndRight: 4041,
  IndFirstLine: 4042,

  BrdBetween: 4050,
  BrdBottom: 4051,
  BrdLeft: 4052,
  BrdRight: 4053,
  BrdTop: 4054,

  ShdValue: 4060,
  ShdColor: 4061,
  ShdUnifill: 4062,
  ShdThemeFill: 4063,
  ShdFill: 4064,
} as const
