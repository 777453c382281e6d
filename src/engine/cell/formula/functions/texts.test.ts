/*
 * Checks formulas against tables of expected results. A text result is written in quotation marks,
 * an error as its bare name and an array in braces, so an expectation reads like a formula
 * literal. The first table shares one small sheet whose cells the formulas refer to, while the
 * second uses no cells. The last two tests switch the current locale, which the engine keeps as
 * shared state, and register the reset first.
 */
import { describe, expect, onTestFinished, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { findLocaleByTag, setCurrentLocale } from '../../format/numbers/locales'
import { sheetOf } from '../formula.test-model'
import { testFunctions, valueText } from './functions.test-model'

/**
 * A2 is empty and B3 holds an error, to show how areas pass both on. A4 and B4 each hold 20,000
 * characters: together they exceed the 32,767 allowed for CONCAT, but not the larger limit of
 * CONCATENATE, so one gives #VALUE! and the other 40,000 characters.
 */
const sheet = sheetOf([
  ['a', 'b'],
  [undefined, 'c'],
  [1, '#N/A'],
  ['x'.repeat(20_000), 'y'.repeat(20_000)],
])
// Neighbouring rows often mark the two sides of a rule. MID accepts a start of 0 but REPLACE would
// not, and REPT rejects "3" because it is a text, even though it looks like a number.
describe('texts', () =>
  testFunctions(
    [
      ['ASC("Ａ１　あ")', '"A1 あ"'],
      ['JIS("A 1ｶ")', '"Ａ　１ｶ"'],
      ['CHAR(65)&CHAR(65601)', '"AA"'],
      ['CODE("")', '#VALUE!'],
      ['UNICHAR(128512)&UNICODE("😀")', '"😀128512"'],
      ['UNICHAR(55296)', '#N/A'],
      ['CONCAT(A1:B2,5,{1,TRUE})', '"abc51TRUE"'],
      ['CONCAT(A1:B3)', '#N/A'],
      ['CONCAT(A4:B4)', '#VALUE!'],
      ['LEN(CONCATENATE(A4,B4))', 40_000],
      ['CONCATENATE({1,2;3,4},"x")', '"1234x"'],
      ['EXACT("a","A")', false],
      ['FIND("b","abc")', 2],
      ['FIND("b","abcb",3)', 4],
      ['FIND("a","abc",5)', '#VALUE!'],
      ['FIND("a","abc",0)', 1],
      ['FIND("","abc",4)', 4],
      ['FIND("*","ab*")', 3],
      ['SEARCH("N*E","The END is near the end")', 6],
      ['SEARCH("e?d","the end")', 5],
      ['SEARCH("~?","what?")', 5],
      ['SEARCH("a*z","abc")', '#VALUE!'],
      ['SEARCH("{*}","x{}")', 2],
      ['LEFT("abc",0)&LEFT("abc")&LEFT("abc",9)', '"aabc"'],
      ['RIGHT("abc",2)&RIGHT("abc",9)', '"bcabc"'],
      ['LEFT("abc",-1)', '#VALUE!'],
      ['MID("abc",0,2)', '"ab"'],
      ['MID("abc",5,1)', '""'],
      ['MID("abc",2,1E+300)', '"bc"'],
      ['REPLACE("abcdef",3,2,"*")', '"ab*ef"'],
      ['REPLACE("ab",9,1,"c")', '"abc"'],
      ['REPT("ab",2.9)', '"abab"'],
      ['REPT("ab","3")', '#VALUE!'],
      ['REPT("ab",1E+300)', '#VALUE!'],
      ['REPT("",1E+300)', '""'],
      ['SUBSTITUTE("aaa","a","b",2)', '"aba"'],
      ['SUBSTITUTE("aaa","a","b",5)', '"bbb"'],
      ['SUBSTITUTE("ab","","x")', '"xaxbx"'],
      ['SUBSTITUTE(REPT("a",30000),"a",REPT("b",30000))', '#VALUE!'],
      ['TEXTJOIN(",",TRUE,"a","","b")', '"a,b"'],
      ['TEXTJOIN(",",FALSE,"","b","")', '"b,"'],
      ['TEXTJOIN({"-","+"},TRUE,{1,2,3,4})', '"1-2+3-4"'],
      ['TEXTJOIN(",",TRUE,A1:B2)', '"a,b,c"'],
      ['TEXTJOIN(",",FALSE,A1:A2,A8:A10)', '"a,,,,"'],
      ['LEN(TEXTJOIN(",",FALSE,C:C,"x"))', 1],
      ['PROPER("2nd o\'neil-smith")', '"2Nd O\'Neil-Smith"'],
      ['TRIM("  a   b ")', '"a b"'],
      ['CLEAN(CHAR(7)&"a"&CHAR(10))', '"a"'],
      ['UPPER({"a","b"})&LOWER("C")', '{"Ac","Bc"}'],
      ['T(5)&T("a")', '"a"'],
      ['LEN(A1:A1)+LENB("あ")', 2],
      ['TEXTBEFORE("a-b-c","-",-1)&TEXTAFTER("a-b-c","-")', '"a-bb-c"'],
      ['TEXTBEFORE("aXbxc","x",2,1)', '"aXb"'],
      ['TEXTAFTER("a,b;c",{",",";"},2)', '"c"'],
      ['TEXTBEFORE("abc","-")', '#N/A'],
      ['TEXTBEFORE("abc","-",1,0,1)', '"abc"'],
      ['TEXTBEFORE("abc","-",,,,"none")', '"none"'],
      ['TEXTSPLIT("a,b;c",",",";")', '{"a","b";"c",#N/A}'],
      ['TEXTSPLIT("a,,b",",",,TRUE)', '{"a","b"}'],
      ['TEXTSPLIT("a;b",,";")', '{"a";"b"}'],
    ],
    sheet,
  ))

// Times are fractions of a day, so 16:48 minus 12:00 is 4.8 / 24 = 0.2. Each percent sign divides
// by 100 again, which turns "12%%" into 0.0012. FIXED(1.005) must give 1.01 although the nearest
// binary number lies slightly below 1.005.
describe('numbers in texts', () =>
  testFunctions([
    ['TEXT(1234.567,"$#,##0.00")', '"$1,234.57"'],
    ['TEXT("1/2/2021","yyyy-mm-dd")', '"2021-01-02"'],
    ['TEXT("50%","0.00")', '"0.50"'],
    ['TEXT(5,"")', '""'],
    ['TEXT(-1,"h:mm")', '#VALUE!'],
    ['TEXT(5,"0_x* ")', '"5 "'],
    ['TEXT("abc","0;0;0;@!")', '"abc!"'],
    ['TEXT(TRUE,"0")', '"TRUE"'],
    ['VALUE("$1,000")', 1000],
    ['VALUE("16:48:00")-VALUE("12:00:00")', 0.2],
    ['VALUE("x")', '#VALUE!'],
    ['NUMBERVALUE("1.234,5",",",".")', 1234.5],
    ['NUMBERVALUE("12%%")', 0.0012],
    ['NUMBERVALUE("")', '#VALUE!'],
    ['NUMBERVALUE("1","..")', '#VALUE!'],
    ['NUMBERVALUE("1 234.5")', 1234.5],
    ['FIXED(1234.567,1)', '"1,234.6"'],
    ['FIXED(-1234.567,-1,TRUE)', '"-1230"'],
    ['FIXED(1.005)', '"1.01"'],
    ['FIXED(1,1E+9)', '#VALUE!'],
    ['DOLLAR(1234.567)', '"$1,234.57"'],
    ['DOLLAR(-1234.567,-2)', '"($1,200)"'],
    ['BAHTTEXT(1234)', '"หนึ่งพันสองร้อยสามสิบสี่บาทถ้วน"'],
    ['BAHTTEXT(-0.5)', '"ลบห้าสิบสตางค์"'],
  ]))

test("TEXT accepts number formats with the user's separators and with those of other countries", () => {
  // Registered before the locale changes, because onTestFinished also runs its callback when an
  // expectation fails.
  onTestFinished(resetEngine)
  setCurrentLocale(findLocaleByTag('de-DE')!)
  // German uses a comma for decimals and a point for groups. The first two codes mean the same in
  // different notations. "0,0" could be read either way, and the result shows that the user's
  // decimal comma wins.
  const shown = ['#.##0,00', '#,##0.00', '0,0'].map(code => valueText(`TEXT(1234.5,"${code}")`))
  expect(shown).toEqual(['"1.234,50"', '"1.234,50"', '"1234,5"'])
})

test('Wide characters count as two bytes in East Asian languages', () => {
  onTestFinished(resetEngine)
  setCurrentLocale(findLocaleByTag('ja-JP')!)
  // Here "a" takes one byte and each kana two, so LENB gives 1 + 2 + 2 = 5. LEFTB has one byte
  // left after "あ", too little for "い". FINDB gives 3 because "い" begins after two bytes.
  expect(
    ['LENB("aあい")', 'LEFTB("あいう",3)', 'RIGHTB("aあい",3)', 'MIDB("あいう",3,2)', 'FINDB("い","あい")'].map(
      formula => valueText(formula),
    ),
  ).toEqual(['5', '"あ"', '"い"', '"い"', '3'])
})
