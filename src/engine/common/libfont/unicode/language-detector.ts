/** Windows language id, such as 1033 for English (US). */
type LanguageId = number

interface Candidate {
  language: LanguageId
  /** Whether a UTF-16 code unit is a character of the language. */
  owns(unit: number): boolean
}

const defaultLanguage: LanguageId = 1033

/** Returns a function that checks whether a code unit is in one of the ranges. Both ends are included. */
function within(...ranges: (readonly [number, number])[]): Candidate['owns'] {
  return unit => ranges.some(([first, last]) => unit >= first && unit <= last)
}

function letters(alphabet: string): Candidate['owns'] {
  const units = new Set(Array.from(alphabet + alphabet.toUpperCase(), letter => letter.charCodeAt(0)))
  return unit => units.has(unit)
}

const cyrillic = 'абвгдежзйклмнопрстуфхцчшьюя'
/** Symbols and full-width forms that all East Asian languages use. */
const wideSigns = [
  [0x3000, 0x303f],
  [0xff00, 0xffef],
] as const
const ideographs = [
  [0x2e80, 0x2fdf],
  [0x3400, 0x9fff],
  [0xf900, 0xfaff],
  // Both halves of the surrogate pairs for rarer ideographs.
  [0xd840, 0xd88f],
  [0xdc00, 0xdfff],
] as const

/**
 * Languages that can be detected. If several match, the last one is used, so the more likely of two languages with the
 * same letters comes later.
 */
const candidates: readonly Candidate[] = [
  { language: 1032, owns: within([0x370, 0x3ff], [0x1f00, 0x1fff]) },
  { language: 1059, owns: letters(`${cyrillic}ёіўыэ`) },
  { language: 1058, owns: letters(`${cyrillic}ґєиіїщ`) },
  { language: 1049, owns: letters(`${cyrillic}ёищъыэ`) },
  { language: 1067, owns: within([0x530, 0x58f]) },
  { language: 1079, owns: within([0x10a0, 0x10ff], [0x1c90, 0x1cbf], [0x2d00, 0x2d2f]) },
  { language: 1037, owns: within([0x590, 0x5ff], [0xfb1d, 0xfb4f]) },
  { language: 1065, owns: within([0x60c, 0x6ff], [0xfb50, 0xfdff], [0xfe70, 0xfeff]) },
  { language: 1025, owns: within([0x60c, 0x669], [0xfe70, 0xfeff]) },
  { language: 1081, owns: within([0x900, 0x97f]) },
  { language: 1093, owns: within([0x980, 0x9ff]) },
  { language: 1094, owns: within([0xa00, 0xa7f]) },
  { language: 1095, owns: within([0xa80, 0xaff]) },
  { language: 1097, owns: within([0xb80, 0xbff]) },
  { language: 1098, owns: within([0xc00, 0xc7f]) },
  { language: 1099, owns: within([0xc80, 0xcff]) },
  { language: 1100, owns: within([0xd00, 0xd7f]) },
  { language: 1115, owns: within([0xd80, 0xdff]) },
  { language: 1054, owns: within([0xe00, 0xe7f]) },
  { language: 1108, owns: within([0xe80, 0xeff]) },
  { language: 1105, owns: within([0xf00, 0xfff]) },
  { language: 1109, owns: within([0x1000, 0x109f]) },
  { language: 1107, owns: within([0x1780, 0x17ff]) },
  { language: 1118, owns: within([0x1200, 0x139f]) },
  { language: 1042, owns: within([0x1100, 0x11ff], [0x3130, 0x318f], [0xac00, 0xd7af], ...ideographs, ...wideSigns) },
  { language: 1041, owns: within([0x3040, 0x30ff], [0x31f0, 0x31ff], ...ideographs, ...wideSigns) },
  { language: 2052, owns: within([0x3100, 0x312f], ...ideographs, ...wideSigns) },
]

/**
 * Whether a code unit is a Latin letter or symbol, which can be in texts of every language. The more of them, the less
 * certain the language is.
 */
const weakens = within([0x41, 0x5a], [0x61, 0x7a], [0xa0, 0x24f])

/** Whether a code unit gives no information about the language: spaces, digits, and symbols that all languages use. */
function isNeutralChar(unit: number): boolean {
  const isLatinLetter = (unit >= 0x41 && unit <= 0x5a) || (unit >= 0x61 && unit <= 0x7a)
  if (unit >= 0x20 && unit <= 0x7e) return !isLatinLetter
  return (unit >= 0x2000 && unit <= 0x206f) || (unit >= 0x20a0 && unit <= 0x20cf)
}

/** Returns the likely language of a short text, or English (US) if it can't be determined. */
export function detectTextLanguage(text: string): LanguageId {
  const units: number[] = []
  for (let i = 0; i < text.length; i++) if (!isNeutralChar(text.charCodeAt(i))) units.push(text.charCodeAt(i))
  const matches = (candidate: Candidate): boolean => {
    let score = 0
    for (const unit of units) {
      if (candidate.owns(unit)) score++
      else if (weakens(unit)) score--
      else return false
    }
    return score > 0
  }
  return candidates.findLast(matches)?.language ?? defaultLanguage
}
