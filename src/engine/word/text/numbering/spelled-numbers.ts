/**
 * Functions that write whole numbers above 0 in words. They return undefined for numbers without words, which are then
 * shown in digits.
 */

const english = words(
  'one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen',
  'nineteen',
)
const englishTens = words('ten twenty thirty forty fifty sixty seventy eighty ninety')
const englishGroups = words('billion million thousand')

/**
 * Splits the value into groups of three digits and leaves out empty ones: 1,002,015 gives "one
 * million two thousand fifteen". Covers values below 10 ** 12.
 */
export function spellEnglish(value: number): string {
  const groups = englishGroups.map((name, i) => [Math.floor(value / 1000 ** (3 - i)) % 1000, name] as const)
  const parts = groups.flatMap(([count, name]) => (count > 0 ? [`${spellBelowThousand(count)} ${name}`] : []))
  const rest = value % 1000
  return [...parts, ...(rest > 0 ? [spellBelowThousand(rest)] : [])].join(' ')
}

function spellBelowThousand(value: number): string {
  const rest = value % 100
  const tens = englishTens[Math.floor(rest / 10) - 1]
  // Numbers up to 19 have words of their own. For 42 the lookup fails and tens and ones are joined
  // to "forty-two". For 40 or 300 the missing parts are filtered out, so no hyphen or space is
  // left over.
  const below = english[rest - 1] ?? [tens, english[(rest % 10) - 1]].filter(Boolean).join('-')
  const hundreds = english[Math.floor(value / 100) - 1]
  return [hundreds && `${hundreds} hundred`, below].filter(Boolean).join(' ')
}

const irregularOrdinals = new Map([
  ['one', 'first'],
  ['two', 'second'],
  ['three', 'third'],
  ['five', 'fifth'],
  ['eight', 'eighth'],
  ['nine', 'ninth'],
  ['twelve', 'twelfth'],
])

export function spellEnglishOrdinal(value: number): string {
  // Only the letters after the last space or hyphen change: "twenty-one" becomes "twenty-first",
  // and "twenty" becomes "twentieth".
  return spellEnglish(value).replace(/[a-z]+$/, last => irregularOrdinals.get(last) ?? `${last.replace(/y$/, 'ie')}th`)
}

/** Returns an English ordinal number in digits: 1st, 2nd, 3rd, 4th. */
export function englishOrdinal(value: number): string {
  // 11, 12 and 13 take "th", also at the end of larger numbers such as 112.
  const isTeen = Math.floor(value / 10) % 10 === 1
  return value + ((!isTeen && ['', 'st', 'nd', 'rd'][value % 10]) || 'th')
}

const thai = words('หนึ่ง สอง สาม สี่ ห้า หก เจ็ด แปด เก้า')
const thaiUnits = ['แสน', 'หมื่น', 'พัน', 'ร้อย', 'สิบ', '']

export function spellThai(value: number): string {
  const million = 1_000_000
  if (value >= million) {
    const rest = value % million
    return `${spellThai(Math.floor(value / million))}ล้าน${rest > 0 ? spellThai(rest) : ''}`
  }
  // The units run from 100,000 down to 1, so index i stands for 10 ** (5 - i).
  const spelled = thaiUnits.map((unit, i) => {
    const digit = Math.floor(value / 10 ** (5 - i)) % 10
    if (digit === 0) return ''
    // Ten is written without a digit and twenty with a special one. A final 1 also changes after
    // other digits, so 21 is ยี่สิบเอ็ด, but 1 alone is หนึ่ง.
    if (unit === 'สิบ' && digit <= 2) return digit === 1 ? unit : `ยี่${unit}`
    return unit === '' && digit === 1 && value > 10 ? 'เอ็ด' : thai[digit - 1] + unit
  })
  return spelled.join('')
}

const vietnamese = words('một hai ba bốn năm sáu bảy tám chín')

/**
 * A zero in the tens place is spoken between hundreds and ones: 105 is "một trăm lẻ năm", but 115
 * is "một trăm mười lăm".
 */
export function spellVietnamese(value: number): string | undefined {
  if (value > 999) return undefined
  const [hundreds, tens, ones] = [Math.floor(value / 100), Math.floor(value / 10) % 10, value % 10]
  const spelled: (string | undefined)[] = []
  if (hundreds > 0) spelled.push(vietnamese[hundreds - 1], 'trăm')
  if (tens === 1) spelled.push('mười')
  else if (tens > 1) spelled.push(vietnamese[tens - 1], 'mươi')
  else if (hundreds > 0 && ones > 0) spelled.push('lẻ')
  // One and five have different forms after a ten.
  if (tens > 1 && ones === 1) spelled.push('mốt')
  else if (tens > 0 && ones === 5) spelled.push('lăm')
  else if (ones > 0) spelled.push(vietnamese[ones - 1])
  return spelled.join(' ')
}

/**
 * The empty first entry lets a zero digit add nothing, so 20 is just 스물.
 */
const korean = ['', ...words('하나 둘 셋 넷 다섯 여섯 일곱 여덟 아홉')]
const koreanTens = ['', ...words('열 스물 서른 마흔 쉰 예순 일흔 여든 아흔')]

/** Returns the number in native Korean numerals, not in those of Chinese origin. */
export function spellKorean(value: number): string | undefined {
  return value < 100 ? `${koreanTens[Math.floor(value / 10)]}${korean[value % 10]}` : undefined
}

const hindi = words(
  'एक दो तीन चार पाँच छह सात आठ नौ दस',
  'ग्यारह बारह तेरह चौदह पन्द्रह सोलह सत्रह अठारह उन्नीस बीस',
  'इक्कीस बाईस तेईस चौबीस पच्चीस छब्बीस सत्ताईस अट्ठाईस उनतीस तीस',
  'इकतीस बत्तीस तैंतीस चौंतीस पैंतीस छत्तीस सैंतीस अड़तीस उनतालीस चालीस',
  'इकतालीस बयालीस तैंतालीस चौवालीस पैंतालीस छियालीस सैंतालीस अड़तालीस उनचास पचास',
  'इक्यावन बावन तिरेपन चौवन पचपन छप्पन सत्तावन अट्ठावन उनसठ साठ',
  'इकसठ बासठ तिरेसठ चौंसठ पैंसठ छियासठ सड़सठ अड़सठ उनहत्तर सत्तर',
  'इकहत्तर बहत्तर तिहत्तर चौहत्तर पचहत्तर छिहत्तर सतहत्तर अठहत्तर उनासी अस्सी',
  'इक्यासी बयासी तिरासी चौरासी पचासी छियासी सत्तासी अट्ठासी नवासी नब्बे',
  'इक्यानबे बानबे तिरानबे चौरानबे पंचानबे छियानबे सत्तानबे अट्ठानबे निन्यानबे',
)

/**
 * Each number up to 99 has its own word, found by position. Beyond the list the lookup gives
 * undefined.
 */
export function spellHindi(value: number): string | undefined {
  return hindi[value - 1]
}

/**
 * Must stay a function declaration, because the constants above call it while the module loads. A
 * doubled space in a line would give an empty word and shift all later numbers.
 */
function words(...lines: readonly string[]): readonly string[] {
  return lines.join(' ').split(' ')
}
