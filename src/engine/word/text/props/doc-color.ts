import { bool, byte, record } from '../../../common/base/records/records'

/** A colour of text documents. `Auto`: black or white, whichever can be read on its background. */
export class CDocColor extends record({ r: byte, g: byte, b: byte, Auto: bool }) {}
