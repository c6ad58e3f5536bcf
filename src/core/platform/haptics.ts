import { Injectable } from '@angular/core';
import { Platform } from './platform';

@Injectable({ providedIn: 'root' })
export class Haptics {
  constructor(private readonly platform: Platform) {}

  /** One heavy tap that the finger feels; nothing where the device can't do it. */
  impact(): void {
    if (!this.platform.native) return;
    import('@capacitor/haptics')
      .then(({ Haptics, ImpactStyle }) => Haptics.impact({ style: ImpactStyle.Heavy }))
      .catch(() => {});
  }
}
