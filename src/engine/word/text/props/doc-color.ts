import { bool, byte, record } from '../../../common/base/records/records'

/** A colour of text documents. `Auto`: black or white, whichever can be read on its background. */
export class CDocColor extends record({ r: byte, g: byte, b: byte, Auto: bool }) {}

export const automaticBlack = new CDocColor({ r: 0, g: 0, b: 0, Auto: true }).share()
