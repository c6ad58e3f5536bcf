export interface MenuEntry {
  role: 'appMenu' | 'fileMenu' | 'editMenu' | 'viewMenu';
}

/** On a Mac, copying and pasting by keyboard works only through an edit menu. */
export const menuBar = (system: string): MenuEntry[] =>
  system === 'darwin'
    ? [{ role: 'appMenu' }, { role: 'editMenu' }, { role: 'viewMenu' }]
    : [{ role: 'fileMenu' }, { role: 'viewMenu' }];
