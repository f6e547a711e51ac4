/** The step sensor. */
export interface Steps {
  requestAccess(): Promise<{ authorized: boolean, permanentlyDenied: boolean }>
  /** All steps since the phone was started; nothing where no sensor answers. */
  total(): Promise<number | undefined>
}
