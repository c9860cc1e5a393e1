/** A stored value that could not be used as it was, found when a project was opened. */
export interface DegradedNote {
  /** Where the value stands, such as state.runs[0].result.thumbnails[2]. */
  readonly field: string
  /** The user chose this value: the screen asks before it goes on without. */
  readonly userData: boolean
  readonly note: string
}

export type DegradedCode =
  | 'bad_object'
  | 'bad_array'
  | 'bad_element'
  | 'bad_string'
  | 'bad_number'
  | 'bad_path'
  | 'bad_type'
  | 'unknown_enum'
  | 'unknown_status'
  | 'too_many'
