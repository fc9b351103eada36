import { useEffect, useState } from 'react';
import type { PhoneLibrary } from '../rules/phone';

let loaded: PhoneLibrary | undefined;

/** Nothing for the moment in which it is first loaded. */
export function usePhoneLibrary(): PhoneLibrary | undefined {
  const [library, setLibrary] = useState(loaded);
  useEffect(() => {
    void import('libphonenumber-js/min').then((module) => {
      loaded = module;
      setLibrary(module);
    });
  }, []);
  return library;
}
