import { Injectable } from '@angular/core';
import { BackendService } from '../cloud/backend.service';
import { hubMatches } from '../helpers/version';
import type { RoleFunctions } from '../records/hub';

/** What the connected hub can do, and what its user may do. */
@Injectable({ providedIn: 'root' })
export class UiCapabilitiesService {
  constructor(private readonly backend: BackendService) {}

  /** Whether the hub's version lies in a range such as ">=1.1.223"; no, while the version is not known. */
  checkServerVersion(range: string): boolean {
    return hubMatches(this.backend.serverVersion, range);
  }

  /**
   * Whether the user has one of the rights. Hubs outside the range know no such rights: there an ordinary right counts
   * as granted, a strict one as refused, and one that hides something (`denyOnOlder`) as absent.
   */
  checkUserRoleFunction(
    functions: RoleFunctions | null | undefined,
    names: string | readonly string[],
    range = '>=1.1.201',
    strict = false,
    denyOnOlder = false,
  ): boolean {
    if (!this.checkServerVersion(range)) return !strict && !denyOnOlder;
    return [names].flat().some((name) => functions?.[name] === true);
  }
}
