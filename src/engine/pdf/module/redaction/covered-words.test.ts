/*
 * Checks which letters of a title `hideCovered` replaces when part of a page is covered. Each row
 * gives a page, a title and the expected title. `pageOf` turns the page into letters with
 * positions, and `markedTextOf` works out from these which ones are covered, so the rows test both
 * functions together.
 */
import { expect, test } from 'vitest'
import { hideCovered, markedTextOf } from './covered-words'

/** Returns the text of a marked page. Square brackets are around covered letters. */
function pageOf(text: string) {
  let isCovered = false
  const letters = Array.from(text).flatMap(sign => {
    // The state changes before the bracket itself is dropped below, and holds for all letters up
    // to the next bracket.
    if ('[]'.includes(sign)) isCovered = sign === '['
    // The square marked below reaches from 0 to 2, so a point at x = 1 is inside it and one at x =
    // 5 is outside.
    const points = [{ x: isCovered ? 1 : 5, y: 1 }]
    const box = { left: 0, right: 0, top: 0, bottom: 0 }
    if ('[]'.includes(sign)) return []
    return [{ code: sign.charCodeAt(0), object: 1, isInvisible: false, box, origin: { x: 0, y: 0 }, angle: 0, points }]
  })
  return markedTextOf(0, letters, [[0, 2, 2, 2, 0, 0, 2, 0]])
}

// A whole title is hidden if it is covered in any place, but a single word only if it is left
// nowhere. With "[ZEBRA] and zebra" on the page, the title "Zebra" is therefore hidden, while "My
// zebra" isn't on the page as a whole and keeps its word.
test.each([
  ['2 secret [ZEBRA] end', '2 secret ZEBRA end', '2 secret █████ end'],
  ['2 secret [ZE]BRA end', '2 secret ZEBRA end', '2 secret ██BRA end'],
  ['2 [secret]       end: secret', '2 secret █████ end', '2 ██████ █████ end'],
  ['The price of [the zebra]', 'Zebra and the price', '█████ and the price'],
  ['About zebras: [ZEBRA] and zebra', 'Zebra', '█████'],
  ['About zebras: [ZEBRA] and zebra', 'My zebra', 'My zebra'],
  ['[Martin] is here', 'Art is here', 'Art is here'],
  ['All is [confi-\ndential] here', 'Confidential papers', '████████████ papers'],
  ['A [cafe\u0301] in town', 'Café', '████'],
  ['Dear [O’Neil], hello', "For O'Neil, O'Neil's", "For █'████, █'████'s"],
  ['Offer for [zebras]', 'my_offer_zebras.doc', 'my_offer_██████.doc'],
  ['Dear [Smith], hello', "Smith's offer, l'Smith, Seller:Smith", "█████'s offer, l'█████, Seller:█████"],
  ["[Anna's] offer", "Anna and Peter's", "████ and Peter's"],
  ["It costs [1,250.00] or [1'250] at [10:30]", "1 of 1,300.00, 1'300 at 10:45", "1 of 1,300.00, 1'300 at 10:45"],
  ['It costs [1.250] at [10:30] on [12.05.2024]', '1.250, 10:30, 12.05.2024', '█████, █████, █████.████'],
  ['Invoice [4711]', 'Bill 2024.4711.pdf', 'Bill 2024.████.pdf'],
  ['Pay to [DE8937040044] now', '1 DE89 3704 0044 BYLADEM1001 or DE89', '1 ████ ████ ████ BYLADEM1001 or DE89'],
  ['Pay to [DE89 3704 0044] now', 'DE8937040044, DE 893704 0044', '████████████, ██ ██████ ████'],
  ['To [Ann Lee], Ann Fox, Tim Lee', "Ann Lee's lease, Lease_Ann_Lee.docx", "███ ███'s lease, Lease_███_███.docx"],
  ['To J. [Lee], Ann Fox, Tim Lee', 'For J. Lee and Tim Lee', 'For J. ███ and Tim Lee'],
  ['To [Ann Lee] and Ann Lee, then [and then]', 'Ann Lee, then and now', 'Ann Lee, then and now'],
  ['我们说[你好]世界', '你好吗', '██吗'],
  ['[Nothing]', '', ''],
])('after the part in brackets is blacked out in "%s", the title "%s" becomes "%s"', (page, title, covered) => {
  // Without a third argument there is no target page whose text could keep covered words in the
  // title.
  expect(hideCovered(title, [pageOf(page)])).toBe(covered)
})
