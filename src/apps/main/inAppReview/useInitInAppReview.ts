import { useEffect } from "react";
import { inAppReviewService } from "./inAppReviewService";

export function useInitInAppReview(): void {
  useEffect(() => {
    inAppReviewService.initialize();
    return () => inAppReviewService.destroy();
  }, []);
}
