/*
 * Keeps whether the overlay shows and which camera it uses. The page calls `startScan`, a camera
 * is then picked from those found, and a text or an error first hides the overlay and is emitted
 * after that.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { UiService } from '../../core/ui/ui.service';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { pickPreferredDevice } from './cameras';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';
import { QrCameraComponent } from './qr-camera.component';

/** Covers the window with the camera's picture until a QR code is read or the user closes it. */
@Component({
  selector: 'app-scanner',
  imports: [CdkTrapFocus, LayerDirective, QrCameraComponent, SvgIconComponent],
  templateUrl: './scanner.component.html',
  styleUrl: './scanner.component.css',
})
export class ScannerComponent {
  @Input() preferredDeviceId?: string;
  @Output() readonly scanSuccess = new EventEmitter<string>();
  @Output() readonly scanError = new EventEmitter<unknown>();

  protected readonly ui = inject(UiService);
  protected overlayVisible = false;
  protected selectedDevice?: MediaDeviceInfo;

  startScan(): void {
    // QrCameraComponent looks for cameras only when it starts without a device, so the choice of
    // the last scan has to go.
    this.selectedDevice = undefined;
    this.overlayVisible = true;
  }

  stopScan(): void {
    this.overlayVisible = false;
  }

  protected chooseCamera(cameras: MediaDeviceInfo[]): void {
    this.selectedDevice = pickPreferredDevice(cameras, this.preferredDeviceId);
  }

  protected succeed(text: string): void {
    this.stopScan();
    this.scanSuccess.emit(text);
  }

  protected fail(error: unknown): void {
    // A failure that comes in after the overlay was closed is dropped, and the page hears nothing
    // of it.
    if (!this.overlayVisible) return;
    this.stopScan();
    this.scanError.emit(error);
  }
}
