/*
 * Turns a presentation into one plain JSON object and gets slides back from such an object.
 * Writing passes one writer through the notes masters, the slides, the slide masters and the style
 * table, in that order. Reading is narrower: it takes in the notes masters and then leaves masters
 * and slides to the slide range reader. The kinds for slide size and show settings are parts of
 * the kind for the properties, and also have operations of their own.
 */
import { enumeration, type PlainObject } from '../../base/records/records'
import { CPresentationProps, CSlideSize } from '../../../slide/model/presentation-props'
import type { CPresentation } from '../../../slide/model/presentation'
import type { Slide } from '../../../slide/model/slide'
import { CKioskShow, CShownSlides, CShowPr, CSlideRange } from '../../../slide/model/show-properties'
import { Conformance, SlideSizeType } from '../../../slide/model/slide-codes'
import { color } from '../colors'
import { isObject, jsonObject, asList } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { operations } from '../operations'
import { registerJsonRecord } from '../read-json'
import { lstStyle } from '../text/body-props'
import { writeStyleTable } from '../text/styles'
import { readNotesMaster, readSlideRange, writeMaster, writeNotesMaster, writeSlide } from './pages'

const sldSz = jsonObject(CSlideSize, { type: enumeration(SlideSizeType) })
export const [writeSlideSize, readSlideSize] = operations(sldSz)

const showPr = jsonObject(CShowPr, {
  browse: 'browse',
  kiosk: jsonObject(CKioskShow, {}),
  penClr: color,
  present: 'present',
  show: jsonObject(CShownSlides, { range: jsonObject(CSlideRange, {}) }),
})
export const [writeShowPr, readShowPr] = operations(showPr)

const props = jsonObject(CPresentationProps, {
  sldSz,
  showPr,
  defaultTextStyle: lstStyle,
  autoCompressPictures: 'autoCompressPictures',
  bookmarkIdSeed: 'bookmarkIdSeed',
  compatMode: 'compatMode',
  conformance: enumeration(Conformance),
  // Refers to a style that the JSON may not contain.
  defaultTableStyle: false,
})

export function writePresentation(writer: CJsonWriter, presentation: CPresentation): PlainObject {
  const { slides, slideMasters, notesMasters, props: presentationProps } = presentation
  // Notes masters are also read first, so they have to contain the themes that they share with master slides.
  const written = notesMasters.map(master => writeNotesMaster(writer, master))
  const { sldSz: size, showPr: show, ...others } = props.toPlain(presentationProps)
  // Members are evaluated from top to bottom, so the slides and masters have gone through the
  // writer before the style table is written. `conformance` stands after the spread and replaces
  // the value in `others`; a presentation that has none is written as 'transitional'.
  return {
    slides: slides.map(slide => writeSlide(writer, slide)),
    sldSz: size,
    showPr: show,
    notesMasters: written,
    sldMasters: slideMasters.map(master => writeMaster(writer, master, true)),
    ...others,
    styles: writeStyleTable(writer),
    conformance: presentationProps.conformance === Conformance.strict ? 'strict' : 'transitional',
    type: 'presentation',
  }
}

/**
 * Reads the slides of a presentation, and adds their masters to the open presentation. The other properties in the JSON
 * are ignored.
 */
export function readPresentation(reader: CJsonReader, plain: Readonly<PlainObject>): readonly Slide[] {
  return reader.run(() => {
    // Entries that are not objects are skipped, and the rest are still read.
    for (const plainMaster of asList(plain.notesMasters))
      if (isObject(plainMaster)) readNotesMaster(reader, plainMaster)
    // The range reader takes its masters from `masters`, whereas this format has them in
    // `sldMasters`. The renamed member comes after the spread, so it wins over a `masters` member
    // in the JSON.
    return readSlideRange(reader, { ...plain, masters: plain.sldMasters })
  })
}

// Runs when the module is loaded. The name has to equal the `type` that `writePresentation`
// writes.
registerJsonRecord('presentation', readPresentation)
