/** Takes the focus from the field that has it, which closes the on-screen keyboard. */
export const dismissKeyboard = () => (document.activeElement as HTMLElement | null)?.blur()
