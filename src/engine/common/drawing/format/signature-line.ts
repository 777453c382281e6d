import { bool, record, string } from '../../base/records/records'

/** Makes a shape the place where somebody is asked to sign. */
export class CSignatureLine extends record(
  {
    id: string,
    /** The date of signing is shown beside the signature. */
    showDate: bool,
    instructions: string,
    signer: string,
    /** Under the signer's name, such as his title. */
    signer2: string,
    email: string,
  },
  'flags',
) {}
