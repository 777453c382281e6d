import {
  japaneseFormalNumerals,
  japaneseNumerals,
  simplifiedFormalNumerals,
  simplifiedNumerals,
  traditionalFormalNumerals,
  traditionalNumerals,
  type Numerals,
} from '../../../common/base/east-asian-numerals'
import { NumberingFormat as Format } from './numbering-format'

type Series = readonly (readonly [format: Format, characters: string])[]

/**
 * Characters for the numbers from 1 on. After the last character, the characters are doubled, then tripled, and so on.
 */
export const letterSeries: Series = [
  [Format.lowerLetter, 'abcdefghijklmnopqrstuvwxyz'],
  [Format.upperLetter, 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'],
  [Format.russianLower, 'абвгдежзиклмнопрстуфхцчшщыэюя'],
  [Format.russianUpper, 'АБВГДЕЖЗИКЛМНОПРСТУФХЦЧШЩЫЭЮЯ'],
  [Format.hebrew2, 'אבגדהוזחטיכלמנסעפצקרשת'],
  [Format.arabicAlpha, 'أبتثجحخدذرزسشصضطظعغفقكلمنهوي'],
  [Format.arabicAbjad, 'أبجدهوزحطيكلمنسعفصقرشتثخذضظغ'],
  [Format.hindiVowels, 'अआइईउऊऋएऐओऔ'],
  [Format.hindiConsonants, 'कखगघङचछजझञटठडढणतथदधनपफबभमयरलवशषसह'],
  [Format.thaiLetters, 'กขคงจฉชซฌญฎฏฐฑฒณดตถทธนบปผฝพฟภมยรลวศษสหฬอฮ'],
  [Format.aiueo, 'ｱｲｳｴｵｶｷｸｹｺｻｼｽｾｿﾀﾁﾂﾃﾄﾅﾆﾇﾈﾉﾊﾋﾌﾍﾎﾏﾐﾑﾒﾓﾔﾕﾖﾗﾘﾙﾚﾛﾜｦﾝ'],
  [
    Format.aiueoFullWidth,
    'アイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワヲン',
  ],
  [Format.iroha, 'ｲﾛﾊﾆﾎﾍﾄﾁﾘﾇﾙｦﾜｶﾖﾀﾚｿﾂﾈﾅﾗﾑｳヰﾉｵｸﾔﾏｹﾌｺｴﾃｱｻｷﾕﾒﾐｼヱﾋﾓｾｽﾝ'],
  [
    Format.irohaFullWidth,
    'イロハニホヘトチリヌルヲワカヨタレソツネナラムウヰノオクヤマケフコエテアサキユメミシヱヒモセスン',
  ],
  [Format.ganada, '가나다라마바사아자차카타파하'],
  [Format.chosung, 'ㄱㄴㄷㄹㅁㅂㅅㅇㅈㅊㅋㅌㅍㅎ'],
  [Format.chicago, '*†‡§'],
]

/** First characters of the years in the traditional cycle of sixty years. */
export const heavenlyStems = '甲乙丙丁戊己庚辛壬癸'
/** Second characters of the years in the traditional cycle of sixty years. */
export const earthlyBranches = '子丑寅卯辰巳午未申酉戌亥'

/** Characters that each represent a whole number, from 1 on. */
export const signSeries: Series = [
  [Format.decimalEnclosedCircle, '①②③④⑤⑥⑦⑧⑨⑩⑪⑫⑬⑭⑮⑯⑰⑱⑲⑳'],
  [Format.decimalEnclosedCircleChinese, '①②③④⑤⑥⑦⑧⑨⑩⑪⑫⑬⑭⑮⑯⑰⑱⑲⑳'],
  [Format.decimalEnclosedFullstop, '⒈⒉⒊⒋⒌⒍⒎⒏⒐⒑⒒⒓⒔⒕⒖⒗⒘⒙⒚⒛'],
  [Format.decimalEnclosedParen, '⑴⑵⑶⑷⑸⑹⑺⑻⑼⑽⑾⑿⒀⒁⒂⒃⒄⒅⒆⒇'],
  [Format.ideographEnclosedCircle, '㈠㈡㈢㈣㈤㈥㈦㈧㈨㈩'],
  [Format.ideographTraditional, heavenlyStems],
  [Format.ideographZodiac, earthlyBranches],
]

/** Digits from 0 to 9 for numbers that are written digit by digit. */
export const digitSeries: Series = [
  [Format.decimalFullWidth, '０１２３４５６７８９'],
  [Format.decimalFullWidth2, '０１２３４５６７８９'],
  [Format.hindiNumbers, '०१२३४५६७८९'],
  [Format.thaiNumbers, '๐๑๒๓๔๕๖๗๘๙'],
  [Format.ideographDigital, '〇一二三四五六七八九'],
  [Format.taiwaneseDigital, '〇一二三四五六七八九'],
  [Format.japaneseDigitalTenThousand, '〇一二三四五六七八九'],
  [Format.koreanDigital, '영일이삼사오육칠팔구'],
  [Format.koreanDigital2, '零一二三四五六七八九'],
]

/** Characters whose values add up to the number, as in Roman numerals. The largest value is first. */
export interface AdditiveSigns {
  /** Largest number that can be written this way. */
  readonly limit: number
  readonly signs: readonly (readonly [value: number, sign: string])[]
}

const upperRoman: AdditiveSigns = {
  limit: 32_767,
  signs: [
    [1000, 'M'],
    [900, 'CM'],
    [500, 'D'],
    [400, 'CD'],
    [100, 'C'],
    [90, 'XC'],
    [50, 'L'],
    [40, 'XL'],
    [10, 'X'],
    [9, 'IX'],
    [5, 'V'],
    [4, 'IV'],
    [1, 'I'],
  ],
}

const hebrewTens = Array.from('צפעסנמלכ', (sign, i) => [90 - 10 * i, sign] as const)
const hebrewOnes = Array.from('יטחזוהדגבא', (sign, i) => [10 - i, sign] as const)

export const additiveSeries: readonly (readonly [format: Format, signs: AdditiveSigns])[] = [
  [Format.upperRoman, upperRoman],
  [
    Format.lowerRoman,
    { ...upperRoman, signs: upperRoman.signs.map(([value, sign]) => [value, sign.toLowerCase()] as const) },
  ],
  [
    Format.hebrew1,
    {
      limit: 999,
      signs: [
        ...Array.from('תשרק', (sign, i) => [400 - 100 * i, sign] as const),
        ...hebrewTens,
        [19, 'יט'],
        [18, 'יח'],
        [17, 'יז'],
        // Ten with five or six would spell a name of God.
        [16, 'טז'],
        [15, 'טו'],
        ...hebrewOnes,
      ],
    },
  ],
]

/** Zero between other digits. Text documents use a different character for it than spreadsheet cells. */
const gap = '零'

export const numeralSeries: readonly (readonly [format: Format, numerals: Numerals])[] = [
  [Format.chineseCountingThousand, { ...simplifiedNumerals, gap }],
  [Format.taiwaneseCountingThousand, { ...traditionalNumerals, gap }],
  [Format.chineseLegalSimplified, simplifiedFormalNumerals],
  [Format.ideographLegalTraditional, traditionalFormalNumerals],
  [Format.japaneseCounting, japaneseNumerals],
  [Format.japaneseLegal, japaneseFormalNumerals],
  [Format.koreanCounting, { digits: '영일이삼사오육칠팔구', units: '십백천만억', withoutOne: 'everywhere' }],
]
