import { bool, record } from '../../../common/base/records/records'
import { differentialFormat } from '../../format/format-records'

/** Shows the rows with a colour. */
export class ColorFilter extends record({
  /** False: the colour of the text is meant. */
  cellColor: bool.default(true),
  /** The colour is that of its fill. */
  dxf: differentialFormat,
}) {}
