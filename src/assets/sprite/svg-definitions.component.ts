import { Component } from '@angular/core';

/** The built-in icons: one symbol each. */
@Component({ selector: 'svg-definitions', template: '' })
export class SvgDefinitionsComponent {}
