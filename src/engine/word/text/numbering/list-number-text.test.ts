/*
 * Checks the texts of numbers in many formats, mainly around the values where a format's rule
 * changes or ends and decimal digits take over, and then how language and legal numbering affect
 * the choice.
 */
import { expect, test } from 'vitest'
import { formatListNumber } from './list-number-text'
import { NumberingFormat } from './numbering-format'

const german = 0x407

// Each row holds a format and its pairs of number and text. In `lowerLetter`, 27 needs ceil(27 /
// 26) = 2 repeats of letter 26 % 26 = 0, hence "aa"; 780 needs exactly the 30 allowed, and 781
// would need 31, so it stays decimal.
test.each<[keyof typeof NumberingFormat, ...(readonly [number, string])[]]>([
  ['lowerLetter', [26, 'z'], [27, 'aa'], [28, 'bb'], [780, 'z'.repeat(30)], [781, '781'], [0, '0'], [-3, '-3']],
  ['upperRoman', [1999, 'MCMXCIX'], [32_767, `${'M'.repeat(32)}DCCLXVII`], [32_768, '32768']],
  ['decimalZero', [9, '09'], [10, '10']],
  ['decimalEnclosedCircle', [20, '⑳'], [21, '21']],
  [
    'chineseCountingThousand',
    [10, '十'],
    [21, '二十一'],
    [101, '一百零一'],
    [110, '一百一十'],
    [201_000, '二十万一千'],
  ],
  ['chineseCounting', [99, '九十九'], [101, '一〇一']],
  ['japaneseCounting', [111, '百十一'], [1001, '千一']],
  ['ideographZodiacTraditional', [1, '甲子'], [60, '癸亥'], [61, '61']],
  ['hebrew1', [15, 'טו'], [116, 'קטז'], [217, 'ריז'], [999, 'תתקצט']],
  ['koreanLegal', [21, '스물하나'], [100, '100']],
  ['bahtText', [21, 'ยี่สิบเอ็ดบาทถ้วน'], [1_000_001, 'หนึ่งล้านหนึ่งบาทถ้วน']],
  ['vietnameseCounting', [15, 'mười lăm'], [21, 'hai mươi mốt'], [105, 'một trăm lẻ năm']],
  ['ordinal', [11, '11th'], [22, '22nd'], [113, '113th']],
  ['ordinalText', [20, 'Twentieth'], [1012, 'One thousand twelfth']],
  ['cardinalText', [2_000_342, 'Two million three hundred forty-two']],
  ['none', [3, '']],
])('numbers are written in the format %s', (format, ...cases) => {
  expect(cases.map(([value]) => formatListNumber(value, NumberingFormat[format]))).toEqual(
    cases.map(([, text]) => text),
  )
})

test('formats with English words use digits in other languages, and legal numbering always uses digits', () => {
  const write = (format: NumberingFormat, options: Parameters<typeof formatListNumber>[2]) =>
    formatListNumber(3, format, options)
  // The words are looked up for English only, so no writer is found and the digits remain.
  expect(write(NumberingFormat.cardinalText, { language: german })).toBe('3')
  expect(write(NumberingFormat.lowerRoman, { language: german })).toBe('iii')
  // `isLegal` bypasses the writer even though the format has one.
  expect(write(NumberingFormat.lowerRoman, { isLegal: true })).toBe('3')
})
