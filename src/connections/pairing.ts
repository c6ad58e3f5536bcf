import { randomHex } from '../core/link/envelope';
import { allowCamera, listCameras, rearCamera } from './scanner/cameras';
import type { ScannerComponent } from './scanner/scanner.component';

/** What a hub's pairing code says. */
export interface UserPairingPayload {
  login?: string;
  key?: string;
  /** The key of the strong authentication protocol. */
  auth_key?: string;
  server_id?: string;
  server_address?: string;
}

/** The key of a new connection: 64 hexadecimal digits. */
export const newConnectionKey = (): string => randomHex(32);

/** The overlay slides in before the camera starts. */
const BEFORE_START = 400;

/** Reads a pairing code for a page that shows the scanner while `inProgress`. */
export class PairingScan {
  inProgress = false;
  /** The page's scanner, once it is shown. */
  scanner?: ScannerComponent;

  constructor(
    private readonly onPaired: (payload: UserPairingPayload) => void,
    private readonly onError: (error: unknown) => void,
  ) {}

  async scan(): Promise<void> {
    this.inProgress = true;
    try {
      await allowCamera();
      const camera = rearCamera(await listCameras());
      await new Promise((shown) => setTimeout(shown, BEFORE_START));
      if (!this.scanner) return;
      this.scanner.preferredDeviceId = camera?.deviceId;
      this.scanner.startScan();
    } catch (error) {
      this.scanError(error);
    }
  }

  stopScan(): void {
    this.scanner?.stopScan();
    this.inProgress = false;
  }

  scanSuccess(text: string): void {
    this.stopScan();
    this.onPaired(readPairing(text));
  }

  scanError(error: unknown): void {
    this.stopScan();
    this.onError(error);
  }
}

/** Throws with a message of its own: the parser's would quote the text, which may hold a key, in the log. */
function readPairing(text: string): UserPairingPayload {
  try {
    const payload: unknown = JSON.parse(text);
    if (payload !== null && typeof payload === 'object') {
      // Forms and keys are made of texts; a login may be a telephone number.
      const known = Object.entries(payload).filter(([, value]) => value !== null);
      return Object.fromEntries(known.map(([field, value]) => [field, String(value)]));
    }
  } catch {
    // said below
  }
  throw new Error('The scanned code is not the pairing code of a hub');
}
