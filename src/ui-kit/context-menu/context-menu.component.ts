import { Component } from '@angular/core';
@Component({ selector: 'app-context-menu', template: `` })
export class ContextMenuComponent {}
